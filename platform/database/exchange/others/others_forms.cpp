/*
 * Writes an object's groups in the order that the table rows of a form give. The object is first
 * written as a binary file and read again as WrittenGroups; writeInForm then walks the rows and
 * takes each code from there or from what the object came with, else its usual value.
 */
#include "database/exchange/others/others_forms.h"

#include <algorithm>
#include <cmath>

namespace zr
{

namespace
{

enum class From { Held, Kept };

struct FormGroup {
    std::string_view form;
    int code;
    From from;
    double usual; // NAN: none
    int since;    // which release
};

constexpr FormGroup formGroups[] = {
#define ZR_HELD_GROUP(form, code, usual, since) {form, code, From::Held, usual, since},
#define ZR_KEPT_GROUP(form, code, usual, since) {form, code, From::Kept, usual, since},
#define ZR_POINT_GROUP(form, code)                                                                           \
    ZR_HELD_GROUP(form, code, 0, 0) ZR_HELD_GROUP(form, code + 10, 0, 0) ZR_HELD_GROUP(form, code + 20, 0, 0)
#include "database/exchange/others/others_forms.inc"
#undef ZR_HELD_GROUP
#undef ZR_KEPT_GROUP
#undef ZR_POINT_GROUP
};
// The binary search in writeInForm needs rows sorted by form; one out of place fails to compile.
static_assert(std::ranges::is_sorted(formGroups, {}, &FormGroup::form));

void copy(GroupWriter& out, const Group& group)
{
    if (group.kind == GroupKind::Real)
        out.exact(group.code, group.real); // directions and places alike
    else
        out.copy(group);
}

bool copyAll(GroupWriter& out, const ObjectGroups& from, int code)
{
    bool hasAny = false;
    for (const Group& group : from.fields())
        if (group.code == code) {
            copy(out, group);
            hasAny = true;
        }
    return hasAny;
}

void writeUsual(GroupWriter& out, const FormGroup& group)
{
    // Must come before the casts below: turning NAN into an integer is undefined. Text rows get an
    // empty text whatever their number.
    if (std::isnan(group.usual))
        return;
    const GroupKind kind = groupKindOf(group.code);
    if (kind == GroupKind::Text)
        out.text(group.code, "");
    else if (kind == GroupKind::Real)
        out.exact(group.code, group.usual);
    else if (kind == GroupKind::Handle)
        out.handle(group.code, static_cast<std::uint64_t>(group.usual));
    else
        out.integer(group.code, static_cast<std::int64_t>(group.usual));
}

} // namespace

WrittenGroups::WrittenGroups(std::string binaryFile) : file(std::move(binaryFile))
{
    GroupReader reader(file);
    for (Group group; reader.next(group);)
        groups.push_back(group);
    // The first group is the type that binaryOf puts in front, so the body begins behind it, or at
    // 0 if nothing was read.
    body = std::min<std::size_t>(1, groups.size());
    bodyEnd = groups.size();
}

void writeInForm(GroupWriter& out, std::string_view form, const ObjectGroups& held, const ObjectGroups& came)
{
    // With since = 18, release 15 gets neither the group nor its usual value.
    for (const FormGroup& group : std::ranges::equal_range(formGroups, form, {}, &FormGroup::form))
        if (out.release() >= group.since && !copyAll(out, group.from == From::Kept ? came : held, group.code))
            writeUsual(out, group);
}

} // namespace zr
