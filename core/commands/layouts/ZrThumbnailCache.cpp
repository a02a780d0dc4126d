/*
 * Keeps one record with a picture for each layout, which hosts can refresh, look up by name or
 * walk over. update has captureLayouts fill this cache from a document, whereas sync with an
 * iterator copies the records of another list. AddData and setLayoutThumbnail both keep a record's
 * tab index equal to its place. The free function at the end reads the cache that lives in the
 * document's globals.
 */
#include "layouts/ZrThumbnailCache.h"

#include <algorithm>
#include <optional>

#include "application/ZrDocGlobals.h"
#include "documents/CContextSwitch.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrAxDocLock.h"
#include "layouts/layout_capture.h"

int LayoutDataList::find(const wchar_t* name) const
{
    const auto found = std::ranges::find(m_records, ZrString(name), &LayoutData::name);
    return found == m_records.end() ? -1 : static_cast<int>(found - m_records.begin());
}

bool LayoutDataList::AddData(const wchar_t* name, int index, bool isEmpty, const LayoutPicture& thumbnail)
{
    // The list doesn't grow here, its length was fixed before: with 3 records index 2 fits, while
    // 3 and -1 are refused.
    if (index < 0 || index >= length())
        return false;
    m_records[static_cast<std::size_t>(index)] = {name, index, isEmpty, thumbnail};
    return true;
}

namespace
{
// Two negative places tell the states off the list apart. Over two layouts next() goes from -2 to
// 0, 1 and then -1, where it stays until reset or locate. On an empty list it stays at -2.
class LayoutIterator : public ZrLayoutIterator
{
public:
    explicit LayoutIterator(const LayoutDataList& layouts) : m_layouts(layouts) {}

    bool next() override
    {
        if (m_place == beforeFirst)
            return reset();
        m_place = isOnLayout() && m_place + 1 < count() ? m_place + 1 : nowhere;
        return isOnLayout();
    }
    bool reset() override
    {
        if (count() == 0)
            return false;
        m_place = 0;
        return true;
    }
    const wchar_t* name() const override { return isOnLayout() ? m_layouts[m_place].name.c_str() : nullptr; }
    int index() const override { return isOnLayout() ? m_layouts[m_place].index : -1; }
    bool isLayoutEmpty() const override { return !isOnLayout() || m_layouts[m_place].isEmpty; }
    int count() const override { return m_layouts.length(); }
    LayoutPicture thumbnail() const override
    {
        return isOnLayout() ? m_layouts[m_place].thumbnail : LayoutPicture();
    }
    bool locate(const wchar_t* name) override
    {
        const int place = m_layouts.find(name);
        m_place = place < 0 ? nowhere : place;
        return isOnLayout();
    }

private:
    static constexpr int beforeFirst = -2, nowhere = -1;
    bool isOnLayout() const { return m_place >= 0 && m_place < count(); }

    // A reference, so isOnLayout checks against the present length: if the list is cleared
    // meanwhile, name() gives null and doesn't read past the end.
    const LayoutDataList& m_layouts;
    int m_place = beforeFirst;
};

ZrThumbnailCache* cacheOf(ZrApDocument* document)
{
    // Null for a document of another kind as well as for one without globals.
    const auto* const known = ZrApDocImpDocument::cast(document);
    return known && known->globals() ? &known->globals()->part<ZrThumbnailCache>() : nullptr;
}
} // namespace

std::unique_ptr<ZrLayoutIterator> ZrThumbnailCache::newIterator(const LayoutDataList& layouts)
{
    return std::make_unique<LayoutIterator>(layouts);
}

bool ZrThumbnailCache::sync(ZrLayoutIterator& layouts)
{
    LayoutDataList all(layouts.count()); // it may walk over this very cache
    // An entry whose index is count() or more finds no place and is left out.
    for (bool isOn = layouts.reset(); isOn; isOn = layouts.next())
        all.AddData(layouts.name(), layouts.index(), layouts.isLayoutEmpty(), layouts.thumbnail());
    static_cast<LayoutDataList&>(*this) = std::move(all);
    return true;
}

bool ZrThumbnailCache::sync(ZrApDocument* document)
{
    return update(document, kStoredPictures);
}

bool ZrThumbnailCache::update(ZrApDocument* document, ZrImageCapFlag flag)
{
    if (!document || !document->database())
        return false;
    const CContextSwitch current(document);
    // Optional, so that a lock taken inside the condition lasts until captureLayouts is done.
    // Taking over stored pictures does without it.
    std::optional<ZrAxDocLock> lock;
    if (flag != kStoredPictures) // layouts are shown for a moment
        lock.emplace(document->database());
    return captureLayouts(*document->database(), flag, *this);
}

LayoutPicture ZrThumbnailCache::getLayoutThumbnail(const wchar_t* name) const
{
    const int place = find(name);
    return place < 0 ? LayoutPicture() : (*this)[place].thumbnail;
}

bool ZrThumbnailCache::setLayoutThumbnail(const wchar_t* name, const LayoutPicture& picture)
{
    if (!picture)
        return false;
    if (const int place = find(name); place >= 0) {
        m_records[static_cast<std::size_t>(place)].thumbnail = picture;
        return true;
    }
    // length() is read before the record is added, so with 3 records the new one gets index 3, its
    // own place. The picture is kept although the result is false.
    m_records.push_back({name, length(), false, picture});
    return false;
}

LayoutPicture getLayoutThumbnail(ZrApDocument* document, const wchar_t* name)
{
    const ZrThumbnailCache* const cache = cacheOf(document);
    // Null says either that there is no cache or that the cache has no picture by that name.
    return cache ? cache->getLayoutThumbnail(name) : LayoutPicture();
}
