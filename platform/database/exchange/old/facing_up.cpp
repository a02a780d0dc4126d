/*
 * Rewrites the groups of flat objects whose normal points straight down, so that they look the
 * same with the normal up. A table says for each type which angles and signs change; types that
 * aren't in it pass untouched. Objects have to come in file order, because a vertex goes by what
 * was found for the polyline before it.
 */
#include "database/exchange/old/facing_up.h"

#include <algorithm>
#include <utility>

namespace zr
{

namespace
{

// From behind, X and Z go the other way.
struct Turned {
    std::string_view type;
    double angles = 180;                   // in degrees: of one before and after
    std::initializer_list<int> signs = {}; // beside places and thickness
    bool isText = false;                   // whose letters are seen mirrored
};

const Turned* findTurned(std::string_view type)
{
    static const Turned types[] = {
        {"CIRCLE"},
        {"ARC"},
        {"SOLID"},
        {"TRACE"},
        {"POLYLINE"},
        {"VERTEX", 180, {42}},       // bulge
        {"INSERT", 0, {41, 43, 44}}, // factors of X and Z, distance of columns
        {"TEXT", 0, {}, true},
        {"ATTDEF", 0, {}, true},
        {"ATTRIB", 0, {}, true},
    };
    const auto* const found = std::ranges::find(types, type, &Turned::type);
    return found == std::end(types) ? nullptr : found;
}

bool hasOtherSign(int code, const Turned& turned)
{
    constexpr int thickness = 39;
    // X and Z of up to four points. Y, in 20 to 23, stays: (3, 4, 5) becomes (-3, 4, -5).
    return (code >= 10 && code <= 13) || (code >= 30 && code <= 33) || code == thickness ||
           std::ranges::find(turned.signs, code) != turned.signs.end();
}

// False without a normal, since that means up. Other tilted planes stay as they are.
bool liesOnItsBack(const ObjectGroups& object)
{
    const Group *const x = object.find(210), *const y = object.find(220), *const z = object.find(230);
    return x && y && z && ZrGeVector3d(x->real, y->real, z->real).isEqualTo({0, 0, -1});
}

} // namespace

void FacingUp::turn(ObjectGroups& object)
{
    const Turned* const turned = findTurned(object.type());
    if (!turned)
        return;
    if (object.type() != "VERTEX")
        m_isOnBack = liesOnItsBack(object);
    if (!m_isOnBack)
        return;
    // Without these groups the normal is the default, up. The body has shrunk by as many, so its
    // end moves along. This comes before pointers into the groups are taken below.
    object.bodyEnd -= std::erase_if(object.groups, [](const Group& group) { return isNormal(group.code); });
    constexpr int slant = 51, mirrored = 71, isBackward = 2; // of texts
    double* angles[2] = {};
    for (Group& group : std::span(object.groups).subspan(object.body, object.bodyEnd - object.body)) {
        // In texts 51 is the slant of the letters, not the end of an arc, so it mustn't reach the
        // branch for angles.
        if (turned->isText && group.code == slant)
            continue;
        if (turned->isText && group.code == mirrored) {
            group.integer ^= isBackward;
        } else if (group.code == 50 || group.code == 51) {
            // An arc from 30 to 90 degrees gives 150 and 90, and the exchange below makes it 90 to
            // 150. The rotation 30 of a text gives -30, written as 330.
            const double angle = turned->angles - group.real;
            group.real = angle < 0 ? angle + 360 : angle;
            angles[group.code - 50] = &group.real;
        } else if (hasOtherSign(group.code, *turned)) {
            group.real = 0 - group.real; // no -0
        }
    }
    if (angles[0] && angles[1]) // arcs run to the left
        std::swap(*angles[0], *angles[1]);
}

} // namespace zr
