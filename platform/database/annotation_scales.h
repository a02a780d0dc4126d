// The scales at which annotations are seen. A drawing keeps them as objects of its scale list; callers see
// them as contexts, which are copies: "the text has a place at 1:50".
#pragma once

#include <memory>
#include <vector>

#include "database/ZrDbObject.h"
#include "runtime/ZrString.h"

class ZrDbScale : public ZrDbObject
{
    ZR_RX_MEMBERS(ZrDbScale)

public:
    ZrDbScale();
    ZrDbScale(const wchar_t* name, double paperUnits, double drawingUnits, bool isUnitScale = false);

    const ZrString& scaleName() const;
    double paperUnits() const; // so long on the sheet is ...
    double drawingUnits() const;
    double scale() const; // the one by the other: 0.5 for 1:2
    bool isUnitScale() const;
    bool isTemporaryScale() const;                       // it came with an external reference
    Zorv::ErrorStatus setScaleName(const wchar_t* name); // eBadArgument: empty
    Zorv::ErrorStatus setPaperUnits(double units);       // above 0
    Zorv::ErrorStatus setDrawingUnits(double units);
    Zorv::ErrorStatus setIsUnitScale(bool isUnit);
    Zorv::ErrorStatus setIsTemporaryScale(bool isTemporary);

    // Whether the drawing has one of that name; `proposed` is then a free name like it.
    static bool nameExists(const wchar_t* name, ZrString& proposed, const ZrDbDatabase* drawing);
};

// What an object can look different in.
class ZrDbObjectContext : public ZrRxObject
{
    ZR_RX_MEMBERS(ZrDbObjectContext)

public:
    virtual ZrString collectionName() const = 0;
    virtual Zorv::ErrorStatus getName(ZrString& name) const = 0;
    virtual Zorv::ErrorStatus setName(const ZrString& name) = 0; // of the original, too
    virtual ZrDbObjectId uniqueIdentifier() const = 0;
};

class ZrDbAnnotationScale : public ZrDbObjectContext
{
    ZR_RX_MEMBERS(ZrDbAnnotationScale)

public:
    ZrDbAnnotationScale() = default;
    explicit ZrDbAnnotationScale(const ZrDbScale& scale);

    ZrString collectionName() const override;
    Zorv::ErrorStatus getName(ZrString& name) const override;
    Zorv::ErrorStatus setName(const ZrString& name) override;
    ZrDbObjectId uniqueIdentifier() const override { return m_scale; }
    ZrRxObject* clone() const override { return new ZrDbAnnotationScale(*this); }

    Zorv::ErrorStatus getPaperUnits(double& units) const;
    Zorv::ErrorStatus getDrawingUnits(double& units) const;
    Zorv::ErrorStatus getScale(double& scale) const; // 0.5 for 1:2

private:
    ZrDbObjectId m_scale;
    ZrString m_name;
    double m_paperUnits = 1, m_drawingUnits = 1;
};

// Contexts in their order, as they were when it was made. Each one that it gives is the caller's.
class ZrDbObjectContextCollectionIterator
{
public:
    explicit ZrDbObjectContextCollectionIterator(std::vector<ZrDbAnnotationScale> contexts)
        : m_contexts(std::move(contexts))
    {
    }
    void start() { m_at = 0; }
    bool done() const { return m_at >= m_contexts.size(); }
    bool next() { return ++m_at < m_contexts.size(); }
    Zorv::ErrorStatus getContext(ZrDbObjectContext*& context) const;

private:
    std::vector<ZrDbAnnotationScale> m_contexts;
    std::size_t m_at = 0;
};

class ZrDbObjectContextCollection
{
public:
    explicit ZrDbObjectContextCollection(const ZrDbDatabase* drawing) : m_drawing(drawing) {}

    ZrString name() const;
    // All contexts that are given away are copies, and the caller's; null: there is none.
    ZrDbObjectContext* currentContext() const;
    ZrDbObjectContext* getContext(const ZrString& name) const;
    bool hasContext(const ZrString& name) const;
    Zorv::ErrorStatus setCurrentContext(const ZrDbObjectContext* context);
    Zorv::ErrorStatus addContext(const ZrDbObjectContext* context); // eKeyExists
    ZrDbObjectContextCollectionIterator* newIterator() const;       // the caller's

private:
    const ZrDbDatabase* m_drawing;
};

// What kinds of contexts a drawing has. Annotation scales are the only ones.
class ZrDbObjectContextManager
{
public:
    explicit ZrDbObjectContextManager(const ZrDbDatabase* drawing) : m_scales(drawing) {}
    ZrDbObjectContextCollection* contextCollection(const ZrString& name) const; // null: no such kind

private:
    mutable ZrDbObjectContextCollection m_scales;
};

ZrString zrdbAnnotationScaleCollectionName();
// That of 1:1, which every drawing has.
ZrDbObjectId zrdbGetUnitScaleContext(const ZrDbDatabase* drawing);
// A scale of the list by its id; null: it is none. The caller's.
std::unique_ptr<ZrDbAnnotationScale> zrdbAnnotationScaleOf(ZrDbObjectId scale);
std::vector<ZrDbObjectId> zrdbScaleIds(const ZrDbDatabase* drawing); // in the order of the list

// A list as dialogs edit it. Names and the array itself are the caller's: zrdbFreeScaleList.
struct ZrScaleEntry {
    wchar_t* name;
    double paperUnits, drawingUnits;
};
ZrScaleEntry* zrdbNewScaleList(const std::vector<ZrDbAnnotationScale>& scales, int& count);
void zrdbFreeScaleList(ZrScaleEntry* list, int count);

// For which drawings an entry of the user's own list is meant.
enum class ScaleListType : int { All = 0, Imperial = 1, Metric = 2 };
// The user's list for new drawings, or the program's without one. MEASUREMENT 0: inches and feet, 1: metric.
// `unitIndex` is the place of 1:1, or -1.
bool zrdbGetDefaultScaleList(ZrScaleEntry*& list, int& count, int& unitIndex, int measurement,
                             bool isProgramsOwn, const ZrDbDatabase* drawing);

ZrString nameOfRatio(double ratio); // "1:75", in digits however small the drawing is
