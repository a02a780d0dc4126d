#include "modules/application/patch_record.h"

#include <array>

#include "reporting/fatal_error.h"

namespace
{
constexpr int areaSize = 100;
// Code isn't changed in memory; the record keeps its form.
constexpr std::array<unsigned char, areaSize> codeArea{};
std::array<unsigned char, areaSize> dataArea = [] {
    std::array<unsigned char, areaSize> unused;
    unused.fill(0xFF);
    return unused;
}();
} // namespace

wchar_t patch_version[32] = L"\0$PATCH_VERSION$";
PatchPacket patch_pkt{{L'$', L'P', L'A', L'$'}, 1,        patch_version,  120,
                      codeArea.data(),          areaSize, dataArea.data()};

PatchPacket& patch()
{
    if (patch_pkt.codeLength > areaSize)
        erabt(L"!PAT: 1 %d", areaSize);
    return patch_pkt;
}
