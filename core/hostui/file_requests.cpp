// Names are asked for on the command line; nobody shows a dialog for them yet.
#include "hostui/file_requests.h"

namespace
{
int suppressed = 0;
}

int dlfnloop(const wchar_t*, const wchar_t*, const wchar_t*, int, const wchar_t*, ZrApFileSelectExtraData*,
             ZrString&, int*, bool*, int*, const wchar_t*, const wchar_t*)
{
    return FileRequest::Cancelled;
}

int dlfname(const wchar_t*, const wchar_t*, const wchar_t*, int, ZrArray<ZrString>&, bool*, int*,
            const wchar_t*, const wchar_t*)
{
    return FileRequest::AskOnCommandLine;
}

int EnableFileDialog(bool enable)
{
    return suppressed = std::max(suppressed + (enable ? -1 : 1), 0);
}

bool dlfn_ok(int)
{
    return false;
}
