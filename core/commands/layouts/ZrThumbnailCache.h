// Small pictures of a drawing's layouts, in the order of their tabs, for hosts that show them side by side.
#pragma once

#include <memory>
#include <vector>

#include "runtime/ZrArray.h"
#include "runtime/ZrString.h"

class ZrApDocument;

using LayoutPicture = std::shared_ptr<const ZrArray<unsigned char>>; // a PNG file; null: there is none

struct LayoutData {
    ZrString name;
    int index = -1;       // of its tab; Model has 0
    bool isEmpty = false; // there is nothing to show
    LayoutPicture thumbnail;
};

class LayoutDataList
{
public:
    explicit LayoutDataList(int count = 0) : m_records(static_cast<std::size_t>(count)) {}

    int length() const { return static_cast<int>(m_records.size()); }
    const LayoutData& operator[](int place) const { return m_records[static_cast<std::size_t>(place)]; }
    int find(const wchar_t* name) const; // upper and lower case count; -1: there is none
    // Its place is its index. False: there is no such place.
    bool AddData(const wchar_t* name, int index, bool isEmpty, const LayoutPicture& thumbnail);

protected:
    std::vector<LayoutData> m_records;
};

// Stands before the first one until it is moved. Where it stands on none, name and picture are null.
class ZrLayoutIterator
{
public:
    virtual ~ZrLayoutIterator() = default;
    virtual bool next() = 0;  // false: that was the last one
    virtual bool reset() = 0; // to the first one; false: there is none
    virtual const wchar_t* name() const = 0;
    virtual int index() const = 0;
    virtual bool isLayoutEmpty() const = 0;
    virtual int count() const = 0;
    virtual LayoutPicture thumbnail() const = 0;
    virtual bool locate(const wchar_t* name) = 0; // false: it stands on none then
};

enum ZrImageCapFlag : int {
    kStoredPictures = 0,  // those that the drawing keeps
    kMissingPictures = 1, // makes those that it lacks
    kNewPictures = 2      // makes all anew
};

class ZrThumbnailCache : public LayoutDataList
{
public:
    bool update(ZrApDocument* document, ZrImageCapFlag flag);
    bool sync(ZrApDocument* document); // with what the drawing keeps
    bool sync(ZrLayoutIterator& layouts);
    void freeCache() { m_records.clear(); }

    LayoutPicture getLayoutThumbnail(const wchar_t* name) const;
    bool setLayoutThumbnail(const wchar_t* name,
                            const LayoutPicture& picture); // false: a new name, or no picture

    // The list has to outlive them.
    std::unique_ptr<ZrLayoutIterator> newIterator() const { return newIterator(*this); }
    static std::unique_ptr<ZrLayoutIterator> newIterator(const LayoutDataList& layouts);
};

// Of the document's own cache.
LayoutPicture getLayoutThumbnail(ZrApDocument* document, const wchar_t* name);
