// Files have such texts line by line, and no letter of them is what it seems: each is as far from the end of
// the alphabet as the real one is from its beginning.
#include <algorithm>
#include <cctype>

#include "database/exchange/others/foreign.h"
#include "database/exchange/others/originals.h"
#include "database/exchange/others/others_forms.h"
#include "database/ZrDbEntity.h"
#include "runtime/utf8.h"

namespace zr
{

namespace
{

constexpr int firstLetter = '!', lastLetter = '~'; // ASCII without the blank
constexpr std::size_t longestGroup = 250;
constexpr int lineCode = 1, restOfLineCode = 3;

// Built at the first call, so useModelerText can be called even while other static objects are
// still being set up.
ModelerText& modelerText()
{
    static ModelerText text{};
    return text;
}

// Its own inverse, so it serves both reading and writing: 'A' (65) becomes '^' (94), and '^'
// becomes 'A' again. Blanks, line ends and bytes beyond ASCII stay as they are.
std::string mirrored(std::string text)
{
    for (char& c : text)
        if (c >= firstLetter && c <= lastLetter)
            c = static_cast<char>(firstLetter + lastLetter - c);
    return text;
}

} // namespace

bool useModelerText(const ModelerText& text)
{
    modelerText() = text;
    return true;
}

// Joins the groups to one text; code 1 begins a line, code 3 continues it. A text that starts with
// a digit is taken as plain already, since a mirrored digit is a letter from 'f' to 'o'.
static std::string textIn(const ObjectGroups& from)
{
    std::string text;
    for (const Group& group : from.fields()) {
        if (group.code == lineCode && !text.empty())
            text += '\n';
        if (group.code == lineCode || group.code == restOfLineCode)
            text += toUtf8(decoded(group.text));
    }
    const bool isPlain = !text.empty() && std::isdigit(static_cast<unsigned char>(text.front()));
    return isPlain ? text : mirrored(std::move(text));
}

void writeModelerText(GroupWriter& out, const ZrDbEntity& entity)
{
    if (!modelerText().write)
        return;
    // The writer also gets the text the entity was read with, which is empty if there was none.
    const WrittenGroups original(numbersOfOriginal(entity));
    const std::string text = mirrored(modelerText().write(entity, textIn(original)));
    if (text.empty())
        return;
    constexpr int version = 1;
    out.text(100, "ZrDbModelerGeometry");
    out.integer(70, version);
    for (std::size_t start = 0; start < text.size();) {
        const std::size_t end = std::min(text.find('\n', start), text.size());
        // Going by at == start gives even an empty line its group. A line of 600 becomes 250 under
        // code 1, then 250 and 100 under code 3.
        for (std::size_t at = start; at == start || at < end; at += longestGroup)
            out.text(at == start ? lineCode : restOfLineCode,
                     fromUtf8(text.substr(at, std::min(longestGroup, end - at))));
        start = end + 1;
    }
}

std::unique_ptr<ZrDbEntity> readModelerText(const ObjectGroups& from)
{
    const std::string text = textIn(from);
    return text.empty() || !modelerText().read ? nullptr : modelerText().read(text, from.type());
}

} // namespace zr
