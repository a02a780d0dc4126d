/*
 * Finds and stores what a device can take, by name. The lookups scan a vector of shared pointers
 * and hand out the stored object itself, and storing replaces an entry of the same canonical name.
 * A short paper is first spread into a size and a description, which then go the same way as a
 * pair.
 */
#include "plotters/config/media.h"

#include <algorithm>

namespace
{

template <class Item, class Name>
std::shared_ptr<Item> find(const std::vector<std::shared_ptr<Item>>& items, Name Item::*name,
                           const std::wstring& wanted)
{
    // Names must match exactly, case included, and the first match wins. Items are dereferenced
    // unchecked, so the vectors must hold no null pointers.
    const auto found =
        std::find_if(items.begin(), items.end(), [&](const auto& item) { return (*item).*name == wanted; });
    return found == items.end() ? nullptr : *found;
}

template <class Item> void put(std::vector<std::shared_ptr<Item>>& items, const Item& item)
{
    // Overwriting the object, not its pointer, lets those who got it earlier see the new values,
    // and it keeps its position.
    if (const auto old = find(items, &Item::canonical, item.canonical))
        *old = item;
    else
        items.push_back(std::make_shared<Item>(item));
}

} // namespace

std::shared_ptr<MR_Media_Source_Entry> MR_Media_Source::get_source_entry(const std::wstring& wanted) const
{
    return find(entries, &MR_Media_Source_Entry::name, wanted);
}

std::shared_ptr<MR_Media_Size> MR_Media_Capabilities::get_media_size(const std::wstring& canonical) const
{
    return find(sizes, &MR_Media_Size::canonical, canonical);
}

std::shared_ptr<MR_Media_Description>
MR_Media_Capabilities::get_media_description(const std::wstring& canonical) const
{
    return find(descriptions, &MR_Media_Description::canonical, canonical);
}

std::shared_ptr<MR_Media_Source> MR_Media_Capabilities::get_media_source(const std::wstring& name) const
{
    return find(sources, &MR_Media_Source::name, name);
}

void MR_Media_Capabilities::add(const MR_Media_Size& size, const MR_Media_Description& description)
{
    put(sizes, size);
    put(descriptions, description);
}

void MR_Media_Capabilities::add(const MR_Paper& paper)
{
    MR_Media_Size size;
    size.canonical = size.description = paper.canonical;
    size.local = paper.local;
    size.group = paper.group;
    size.width = paper.size.x;
    size.height = paper.size.y;
    // A square isn't across: 297 by 210 is, 210 by 210 isn't.
    size.isAcross = size.width > size.height;
    size.kind = paper.kind;
    MR_Media_Description description;
    // An unknown group counts as dimensional, too.
    description.isDimensional = paper.group != MR_Media_Group::Pixels;
    description.canonical = paper.canonical;
    description.local = paper.local;
    description.size = paper.size;
    description.printable = paper.printable;
    description.printableArea =
        (paper.printable.xmax - paper.printable.xmin) * (paper.printable.ymax - paper.printable.ymin);
    description.kind = paper.kind;
    add(size, description);
}
