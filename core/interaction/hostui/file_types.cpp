/*
 * Builds the rows of types for a file dialog out of the strings that callers pass.
 * convertTypeTagStrings lowers the extensions and goes one of two ways: with descriptions the rows
 * follow the caller's text, without them they come from the table of known types. An empty outcome
 * becomes "*.*", so that there is a row to choose, and the defaults are marked last, on the
 * finished patterns. splitTypes cuts all these lists.
 */
#include "hostui/file_types.h"

#include <algorithm>
#include <iterator>
#include <set>

#include "application/messages.h"
#include "hostui/message_names.h"

// ";dwg;dxf" gives "dwg" and "dxf", but "dwg;" gives "dwg" and an empty piece. In a list of
// descriptions the empty pieces count, since a description belongs to the extension at the same
// place.
std::vector<ZrString> splitTypes(const ZrString& list, wchar_t separator)
{
    std::vector<ZrString> pieces;
    if (list.empty())
        return pieces;
    for (std::size_t start = list.front() == separator;;) {
        const std::size_t end = list.find(separator, start);
        pieces.emplace_back(list.substr(start, end - start));
        if (end == ZrString::npos)
            return pieces;
        start = end + 1;
    }
}

namespace
{

using FileType = ZrApFileSelectDialogParams::FileType;

struct KnownType {
    const wchar_t* extension;
    unsigned description; // 0: none
    const wchar_t* patterns;
};
constexpr KnownType knownTypes[] = {
#define ZR_FILE_TYPE(extension, description, patterns) {extension, description, patterns},
#include "hostui/file_types.inc"
#undef ZR_FILE_TYPE
};

ZrString patternOf(const ZrString& extension)
{
    return L"*." + extension;
}

const KnownType* knownType(const ZrString& extension)
{
    const auto* const found = std::ranges::find_if(
        knownTypes, [&](const KnownType& each) { return extension.equalsNoCase(each.extension); });
    return found == std::end(knownTypes) ? nullptr : found;
}

FileType typeOf(const ZrString& extension)
{
    const KnownType* const known = knownType(extension);
    FileType type;
    if (known) {
        if (known->description)
            type.description = rcCoreMsg(known->description);
        for (const ZrString& pattern : splitTypes(known->patterns, L';'))
            type.extensions.append(pattern);
    }
    // Also for a known type whose row has no patterns. This has to come before the next step,
    // which takes the first pattern for a missing description.
    if (type.extensions.isEmpty())
        type.extensions.append(patternOf(extension));
    if (type.description.empty())
        type.description = type.extensions[0];
    return type;
}

void addKnownTypes(const ZrString& extensions, ZrArray<FileType>& types)
{
    std::set<unsigned> offered;
    for (const ZrString& extension : splitTypes(extensions, L';')) {
        const KnownType* const known = knownType(extension);
        // Extensions with the same known description make one row, that of the first. Unknown ones
        // and those without a description never reach the set and get a row each.
        if (!known || !known->description || offered.insert(known->description).second)
            types.append(typeOf(extension));
    }
}

// A description, its patterns, the next description …
void addTaggedTypes(const std::vector<ZrString>& tags, ZrArray<FileType>& types)
{
    // Goes by pairs; a last description without patterns behind it is dropped.
    for (std::size_t i = 0; i + 1 < tags.size(); i += 2) {
        FileType type;
        type.description = tags[i];
        for (const ZrString& pattern : splitTypes(tags[i + 1], L';'))
            if (!pattern.empty())
                type.extensions.append(pattern);
        if (!type.extensions.isEmpty())
            types.append(type);
    }
}

void addDescribedTypes(const ZrString& extensionList, const ZrString& descriptionList,
                       ZrArray<FileType>& types)
{
    const std::vector<ZrString> extensions = splitTypes(extensionList, L';');
    const std::vector<ZrString> descriptions = splitTypes(descriptionList, L'|');
    // More descriptions than extensions can't belong to them one by one, so they are read as
    // pairs: "Drawings|*.dwg;*.dxf".
    if (extensions.size() < descriptions.size())
        addTaggedTypes(descriptions, types);
    for (std::size_t i = 0; i < extensions.size();) {
        FileType type;
        if (i < descriptions.size())
            type.description = descriptions[i];
        // "dwg;dxf;dwt" with "Drawing||Template": the first row takes dwg, then dxf because its
        // description is empty, and stops before Template. The first extension is taken without a
        // test, so i moves on in each round.
        do
            type.extensions.append(patternOf(extensions[i++]));
        while (i < extensions.size() && i < descriptions.size() && descriptions[i].empty());
        if (type.description.empty())
            type.description = type.extensions.last();
        types.append(type);
    }
}

} // namespace

ZrArray<FileType> ZrApFileSelectDialogParams::convertTypeTagStrings(const wchar_t* extensions,
                                                                    const wchar_t* descriptions,
                                                                    const wchar_t* defaults)
{
    ZrArray<FileType> types;
    ZrString wanted = extensions;
    wanted.makeLower();
    if (descriptions)
        addDescribedTypes(wanted, descriptions, types);
    else
        addKnownTypes(wanted, types);
    if (types.isEmpty()) {
        FileType all;
        all.extensions.append(L"*.*");
        all.description = L"*.*";
        types.append(all);
    }
    const std::vector<ZrString> chosen = splitTypes(defaults, L';');
    // Whole patterns are compared, with their case: the default "*.dwg" marks a type, "dwg"
    // doesn't.
    for (FileType& type : types)
        for (const ZrString& pattern : type.extensions)
            type.isDefault |= std::find(chosen.begin(), chosen.end(), pattern) != chosen.end();
    return types;
}

bool ZrApFileSelectDialogParams::isExtType(const wchar_t* extension, int row)
{
    // The range is tested first, since row - 1 becomes an index.
    return row >= 1 && row <= std::ssize(knownTypes) &&
           ZrString(extension).equalsNoCase(knownTypes[row - 1].extension);
}

void ZrApInternalFlagsFileSelectExtraData::setIsPreviewEnabled(bool enabled)
{
    m_isGiven = true;
    m_isEnabled = enabled;
}

bool ZrApInternalFlagsFileSelectExtraData::getIsPreviewEnabled(bool& enabled) const
{
    // If nobody said, `enabled` stays as the caller had set it.
    if (m_isGiven)
        enabled = m_isEnabled;
    return m_isGiven;
}
