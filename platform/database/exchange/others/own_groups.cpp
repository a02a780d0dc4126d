/*
 * Lists the groups that readers of a release don't know, and puts such groups back where they
 * belong when a file is read. takeBackOwnObject works on the whole list and leaves bodyEnd alone,
 * so it has to run before that is set; takeBackOwnGroups relies on bodyEnd and keeps it right as
 * it inserts.
 */
#include "database/exchange/others/own_groups.h"

#include <algorithm>
#include <cmath>
#include <iterator>

#include "database/exchange/fields.h"

namespace zr
{

UnknownGroups::UnknownGroups(int release)
{
    static constexpr OwnGroup own[] = {
#define ZR_OWN_GROUP(type, code, usual) {type, code, usual},
#include "database/exchange/others/own_groups.inc"
#undef ZR_OWN_GROUP
    };
    static constexpr struct {
        OwnGroup group;
        int since;
    } later[] = {
#define ZR_LATER_GROUP(type, code, since, usual) {{type, code, usual}, since},
#include "database/exchange/others/later_groups.inc"
#undef ZR_LATER_GROUP
    };
    m_groups.assign(std::begin(own), std::end(own));
    for (const auto& each : later)
        if (release < each.since)
            m_groups.push_back(each.group);
    // Brings each type together for the search in `of`; stable, so that groups of one type keep
    // the order of the tables.
    std::ranges::stable_sort(m_groups, {}, &OwnGroup::type);
}

std::span<const OwnGroup> UnknownGroups::of(std::string_view type) const
{
    const auto found = std::ranges::equal_range(m_groups, type, {}, &OwnGroup::type);
    return {found.begin(), found.end()};
}

// 0: the last one.
static std::vector<Group>::iterator endOfPart(ObjectGroups& object, int part)
{
    constexpr int className = 100;
    const auto end = object.groups.begin() + static_cast<std::ptrdiff_t>(object.bodyEnd);
    auto place = part ? object.groups.begin() : end;
    // Part 2 passes two class names, counting down to 0, and stops at the third: the end of the
    // second class. With fewer names it is the end of the body.
    for (; place != end; ++place)
        if (place->code == className && part-- == 0)
            return place;
    return end;
}

void takeBackOwnGroups(ObjectGroups& object, OwnGroups what)
{
    constexpr int programCode = 1001;
    std::vector<Group>& groups = object.groups;
    const auto isProgram = [](const Group& each) { return each.code == programCode; };
    const auto begin =
        std::find_if(groups.begin() + static_cast<std::ptrdiff_t>(object.bodyEnd), groups.end(),
                     [&](const Group& each) { return isProgram(each) && each.text == ownGroupsProgram; });
    if (begin == groups.end())
        return;
    const auto end = std::find_if(begin + 1, groups.end(), isProgram);
    std::vector<Group> own;
    // Pairs of original code and value; a last code without its value is dropped. They are copied
    // because the erase below invalidates these iterators.
    for (auto code = begin + 1; what == OwnGroups::Take && code != end && code + 1 != end; code += 2) {
        Group& group = own.emplace_back(code[1]);
        group.code = static_cast<int>(code->integer);
    }
    groups.erase(begin, end);
    for (Group& group : own) {
        // 2043 gives part 2 and code 43. Each goes in at the end of its part, behind those
        // inserted before, so their order stays.
        const auto place = endOfPart(object, group.code / OwnGroup::inPart);
        group.code %= OwnGroup::inPart;
        group.kind = groupKindOf(group.code);
        groups.insert(place, group);
        // Without this, the next one for the last part would land in front of this one.
        ++object.bodyEnd;
    }
}

void takeBackOwnObject(ObjectGroups& object, OwnGroups what)
{
    constexpr int braces = 102, className = 100, ownClass = 1, programData = 1001;
    std::vector<Group>& groups = object.groups;
    const auto isClass = [](const Group& each) { return each.code == className; };
    const auto classes = std::ranges::find_if(groups, isClass);
    const auto begin = std::find_if(groups.begin(), classes, [](const Group& each) {
        return each.code == braces && each.text == ownObjectBegins;
    });
    if (begin == classes)
        return;
    const auto end = std::find_if(begin + 1, classes, [](const Group& each) { return each.code == braces; });
    std::vector<Group> own(begin + 1, end);
    // If the closing brace is missing, everything up to the first class name goes, but not that
    // name itself.
    groups.erase(begin, end == classes ? end : end + 1);
    if (what == OwnGroups::Forget || own.empty() || own.front().code != ownClass)
        return;
    own.front().code = className;
    const auto common = std::ranges::find_if(groups, isClass); // of all that is drawn
    // The first class stays, with all in front of it; what follows from the second class up to the
    // extended data makes way for the own object.
    const auto shown = std::find_if(common == groups.end() ? common : common + 1, groups.end(), isClass);
    const auto data = std::ranges::find(shown, groups.end(), programData, &Group::code);
    groups.insert(groups.erase(shown, data), own.begin(), own.end());
}

} // namespace zr
