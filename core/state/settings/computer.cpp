#include "settings/computer.h"

#include "pal/Process.h"
#include "pal/Thread.h"
#include "runtime/ZrString.h"

namespace
{
#ifdef __aarch64__
constexpr const wchar_t* processor = L"arm64";
#else
constexpr const wchar_t* processor = L"x86_64";
#endif

ZrString versionText;
} // namespace

const wchar_t* cfgmachine()
{
    return L"Linux";
}

const wchar_t* machine()
{
    return versionText;
}

int machinit()
{
    int major = 0, minor = 0;
    Quenlark::Zorvexa::PAL::Platform::getOsVersion(major, minor);
    versionText = ZrString::format(L"%s Version %d.%d (%s)", cfgmachine(), major, minor, processor);
    Quenlark::Zorvexa::PAL::Thread::initFPU();
    Quenlark::Zorvexa::PAL::Process::adjustWorkingSet();
    return 0;
}
