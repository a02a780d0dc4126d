// Programs refuse or drop what has groups that they don't know. In files with another program's names, those
// that only this one understands go behind the object, as its extended data.
#pragma once

#include <cstdint>
#include <span>
#include <string>
#include <string_view>
#include <variant>
#include <vector>

namespace zr
{

struct ObjectGroups;

inline constexpr std::string_view ownGroupsProgram = "ZORV_GROUPS"; // whose extended data they are

struct OwnGroup {
    static constexpr int inPart = 1000; // 2043: group 43, behind the name of the object's second class

    std::string_view type;
    int code;
    double usual; // readers take that where it is missing; NAN: they don't
};

// All that readers of a release don't know, with another program's names.
class UnknownGroups
{
public:
    explicit UnknownGroups(int release);

    std::span<const OwnGroup> of(std::string_view type) const;
    std::span<const OwnGroup> ofAllEntities() const { return of({}); }

private:
    std::vector<OwnGroup> m_groups; // by type
};

struct SetAside {
    int code;
    std::variant<double, std::int64_t, std::string> value;
};

// Into its body, as long as no other program has written the file since: that keeps them, whatever it
// changes.
enum class OwnGroups { Take, Forget };
void takeBackOwnGroups(ObjectGroups& object, OwnGroups what);

// Extended data hold 16 KB. What is larger stands in front of the object's classes, in braces, and is an
// object of its own for this program: others see a reference to a block, say, in place of a table.
inline constexpr std::string_view ownObjectBegins = "{ZORV_OBJECT"; // the name of its class follows
void takeBackOwnObject(ObjectGroups& object, OwnGroups what);       // before its parts are found

} // namespace zr
