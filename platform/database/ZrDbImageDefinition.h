// Files whose pictures a drawing shows. Each kind has a dictionary of its own; a definition belongs to all
// the pictures that show its file.
#pragma once

#include "database/ZrDbObject.h"
#include "geometry/points.h"
#include "runtime/ZrString.h"

class ZrDbDictionary;

class ZrDbImageDefinition : public ZrDbObject
{
    ZR_RX_MEMBERS(ZrDbImageDefinition)

public:
    ZrString getSourceFileName() const; // as it was given; perhaps relative to the drawing
    ZrString getActiveFileName() const; // where it lies now; empty: nowhere
    ZrString standIn() const;           // that file, if it isn't the source, but has its name
    ZrString getItemName() const;       // the page of a document
    // `file` is where the source lies: it counts when nothing is found under the source.
    Zorv::ErrorStatus setUnderlayItem(const wchar_t* source, const wchar_t* file, const wchar_t* item);
    // A copy in another drawing, which may lie elsewhere, means the same file.
    void stayWith(const ZrDbImageDefinition& original);
    // Of the original: pixels, or points of a page. 0: never read.
    double width() const;
    double height() const;
    Zorv::ErrorStatus setSize(double width, double height);
    // How the photograph was held whose pixels gave its pictures their sides: see turnOfPhoto. Editors save
    // it upright, and it stays as it stood. 0: nobody has noted it; as the file says now.
    int turn() const;
    Zorv::ErrorStatus setTurn(int turn);
    // The upper right corner of a page as it is now, where 1,1 is that of the page whose size is kept here:
    // its scale stays when it comes on other paper. Of pictures always 1,1, as they fill their frames.
    ZrGePoint2d farCorner() const;
    void notePaper(double width, double height) const; // whoever shows a page has read its size
    // Of its file, where there is one, by now: pixels, or points of a page. 0: nothing that can be shown.
    ZrGePoint2d sizeNow() const;
    // What was traced from a file with another shape lies beside what it holds now.
    bool hasOtherShape() const;
    bool isNews() const; // that size, since somebody has asked this

    void dwgOutFields(ZrDbDwgFiler* filer) const override;
    Zorv::ErrorStatus dwgInFields(ZrDbDwgFiler* filer) override;

protected:
    ZrDbImageDefinition();

private:
    ZrString searched(const ZrString& name) const;
    bool hasOtherName(const ZrString& file) const;
    void readPaper() const;
};

class ZrDbRasterImageDef : public ZrDbImageDefinition
{
    ZR_RX_MEMBERS(ZrDbRasterImageDef)

public:
    static constexpr const wchar_t* dictionaryKey = L"ZORV_IMAGE_DICT";
    static ZrDbObjectId imageDictionary(const ZrDbDatabase& drawing); // null: it has none yet
};

class ZrDbUnderlayDefinition : public ZrDbImageDefinition
{
    ZR_RX_MEMBERS(ZrDbUnderlayDefinition)

public:
    static const wchar_t* dictionaryKey(const ZrRxClass* definitions); // null: of no such class
};

class ZrDbPdfDefinition : public ZrDbUnderlayDefinition
{
    ZR_RX_MEMBERS(ZrDbPdfDefinition)
};
class ZrDbDwfDefinition : public ZrDbUnderlayDefinition
{
    ZR_RX_MEMBERS(ZrDbDwfDefinition)
};
class ZrDbDgnDefinition : public ZrDbUnderlayDefinition
{
    ZR_RX_MEMBERS(ZrDbDgnDefinition)
};

namespace zr
{
int pageOf(const ZrDbImageDefinition& definition); // 1 for pictures
// All of a drawing, of one class or of those derived from it.
ZrDbObjectIdArray imageDefinitions(const ZrDbDatabase& drawing, const ZrRxClass* definitions);
// That of a file, given with its whole path.
ZrDbObjectId findDefinition(const ZrDbDatabase& drawing, const wchar_t* file, int page);
// Any page of it, or the picture itself; also within references.
bool showsPicture(const ZrDbDatabase& drawing, const wchar_t* file);
ZrDbObjectId definitionLike(const ZrDbImageDefinition& other, const ZrDbDictionary& dictionary);
ZrString freeKey(const ZrDbDictionary& dictionary, const ZrString& name); // "photo.png", "photo.png (2)" …
// Made when there is none. Null: the file holds no picture that can be shown, or the drawing takes none.
ZrDbObjectId definitionOf(ZrDbDatabase& drawing, const wchar_t* file, int page);
} // namespace zr
