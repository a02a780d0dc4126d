#include "settings/forbidden_commands.h"

#include <optional>
#include <set>
#include <string>

#include "pal/registry.h"
#include "pal/Settings.h"
#include "runtime/utf8.h"

namespace
{

// Nothing when other characters are among it.
std::optional<std::string> fromBase64(std::string_view text)
{
    static constexpr std::string_view digits =
        "ABCDEFGHIJKLMNOPQRSTUVWXYZabcdefghijklmnopqrstuvwxyz0123456789+/";
    constexpr unsigned bitsOfDigit = 6, bitsOfByte = 8;
    std::string bytes;
    unsigned bits = 0, count = 0;
    for (const char each : text.substr(0, text.find_last_not_of('=') + 1)) {
        const std::size_t digit = digits.find(each);
        if (digit == digits.npos)
            return {};
        bits = bits << bitsOfDigit | static_cast<unsigned>(digit);
        count += bitsOfDigit;
        if (count >= bitsOfByte) {
            count -= bitsOfByte;
            bytes += static_cast<char>(bits >> count);
        }
    }
    return bytes;
}

void readForbidden(const ZrString& product, std::set<ZrString>& commands)
{
    namespace Registry = zr::Registry;
    const ZrString name = product + L"\\Kestova\\SubsetCommands";
    void* key = nullptr;
    if (zrRegOpenKeyEx(Registry::root(Registry::MachineRoot), name, 0, Registry::Read, &key) != 0)
        return;
    const ZrRegistryAccess texts(Registry::root(Registry::MachineRoot), name);
    wchar_t value[1024];
    unsigned type = 0;
    for (unsigned i = 0, length = std::size(value);
         zrRegEnumValue(key, i, value, &length, nullptr, &type, nullptr, nullptr) == 0;
         ++i, length = std::size(value)) {
        if (type != Registry::Text || ZrString(value).trim().empty())
            continue;
        const auto command = fromBase64(zr::toUtf8(texts.GetString(value).trim()));
        if (command && !command->empty())
            commands.insert(ZrString(zr::fromUtf8(*command)).makeUpper());
    }
    zrRegCloseKey(key);
}

} // namespace

const std::set<ZrString>& forbiddenCommands()
{
    using Quenlark::Zorvexa::PAL::Settings::Roots;
    static const std::set<ZrString> commands = [] {
        std::set<ZrString> found;
        readForbidden(Roots::productCultureSpecificRootName(), found);
        readForbidden(Roots::roamingRootName(), found); // whatever language the user has chosen
        return found;
    }();
    return commands;
}

bool zrIsKestovaAllowed(const ZrString& command)
{
    return forbiddenCommands().empty() || !forbiddenCommands().contains(ZrString(command).makeUpper());
}
