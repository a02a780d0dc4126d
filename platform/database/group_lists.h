// Objects as lists of typed values, each with the group code that it has in exchange files. Lists begin with
// the object's name (-1) and end with its extended data (-3). Angles are in radians, and names stand for what
// an object refers to.
#pragma once

#include <memory>

#include "database/ZrDbObject.h"
#include "runtime/resbuf.h"

struct FreeList {
    void operator()(resbuf* list) const;
};
using ValueList = std::unique_ptr<resbuf, FreeList>;

class ValueListBuilder
{
public:
    zds_u_val& add(int code); // a new item at the end: its value, which is cleared
    void add(resbuf* items);  // they belong to the list now; null: none
    ValueList take() { return std::move(m_list); }

private:
    ValueList m_list;
    resbuf* m_last = nullptr;
};

ValueList namesOf(const ZrDbObjectIdArray& objects); // as values of the type RTENAME

ZrString zrdbTypeName(const ZrDbObject& object); // "LINE"
ZrString zrdbTypeName(const ZrRxClass* aClass);
ValueList zrdbFieldList(const ZrDbObject& object); // of its own class, also fields with their usual values

// For ZrDbObject::dxfOut.
class BagOutFiler
{
public:
    static std::unique_ptr<BagOutFiler> make_unique();
    ~BagOutFiler();

    void initializeEntname(ZrDbObjectId object); // the list begins with its name
    void append(resbuf* items);                  // they belong to the list now
    resbuf* getResBufChain();                    // the caller's

private:
    BagOutFiler() = default;

    resbuf* m_list = nullptr;
};

// For ZrDbObject::dxfIn.
class BagInFiler
{
public:
    explicit BagInFiler(const resbuf* list) : m_list(list) {}

    const resbuf* list() const { return m_list; }

private:
    const resbuf* m_list;
};

// Extended data, in bytes as objects keep them. Files of other programs hold no more.
inline constexpr int mostExtendedData = 16383;
int zrdbExtendedDataSize(const resbuf* list);
ValueList zrdbDataOfPrograms(const ZrDbObject& object); // without what is kept there for exchange files
namespace zr
{
inline constexpr wchar_t originalProgram[] = L"ZORV_ORIGINAL"; // whose it is (exchange/originals.h)
}

enum class ListContents { Nothing, Entity, SymbolRecord, Object };
ListContents whatIsInThisResbufChain(const resbuf* list); // by its group 0

// A new object in no drawing, the caller's; null when the list names no class. What the list refers to is
// looked up in the drawing; a layer that it doesn't have is made.
//   isOnSheet, layout: where an entity belongs, groups 67 and 410
struct ZrDbObjectOfList {
    std::unique_ptr<ZrDbObject> object;
    bool isOnSheet = false;
    ZrString layout;
};
ZrDbObjectOfList createNonDBObjectFromZadResbufChain(const resbuf* list, ZrDbDatabase* drawing);
