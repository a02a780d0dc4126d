// What plots ask: where they go, and the window that is plotted.
#include <algorithm>
#include <cstdio>
#include <string>

#include "application/say.h"
#include "database/classic_print.h"
#include "database/ZrDbHostApplicationServices.h"
#include "documents/DocumentActivity.h"
#include "hostui/file_requests.h"
#include "layouts/message_names.h"
#include "layouts/plot_services.h"
#include "pal/FileSystem.h"
#include "plotting/PlotEnvironment.h"
#include "plotting/ZorvPlotHostAppServices.h"
#include "plotting/ZrPlPlotConfig.h"
#include "questions/questions.h"
#include "regeneration/redraw.h"
#include "requests/DocumentInput.h"
#include "requests/prompts.h"
#include "runtime/file_names.h"
#include "runtime/utf8.h"
#include "settings/internet_files.h"
#include "throat/CCmdThroat.h"
#include "throat/command_processors.h"
#include "throat/CommandProcessor.h"
#include "variables/system_variables.h"

namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;

// Without a device the text stays empty and ends as plt. Dots go, because getPlotFileName puts in
// its own: ".pdf" gives "pdf".
ZrString GetFileExtension(const ZrPlPlotConfig* device)
{
    ZrString extension;
    if (device)
        device->getDefaultFileExtension(extension);
    std::wstring plain = extension.c_str();
    std::erase(plain, L'.');
    return plain.empty() ? L"plt" : plain.c_str();
}

// Drawing Plan with layout A1 and no device gives Plan-A1.plt.
ZrString ZorvPlotInternalServices::getPlotFileName(const ZrPlPlotConfig* device, const ZrString& drawing,
                                                   const ZrString& layout) const
{
    return ZrString::format(L"%s-%s.%s", drawing, layout, GetFileExtension(device));
}

// Finds out by making it: folders and file systems have their own rules.
static bool canBeWritten(const ZrString& name)
{
    const std::string path = zr::toUtf8(name);
    // r+ opens a file that is there without emptying it, so this test leaves an earlier plot
    // whole.
    if (std::FILE* const old = std::fopen(path.c_str(), "r+"))
        return std::fclose(old) == 0;
    // x refuses a name that exists, so what is removed below can only be the empty file made here.
    std::FILE* const file = std::fopen(path.c_str(), "wx");
    if (!file)
        return false;
    std::fclose(file);
    return std::remove(path.c_str()) == 0;
}

// The next plots go where the user has sent this one. Nobody chooses the folder that was offered, and in that
// of the drawing each later one plots beside its own file again.
static void keepChosenFolder(const ZrString& offered, const ZrString& chosen)
{
    ZrString folder = zr::folderOf(chosen);
    if (folder.empty() || FileSystem::equivalent(folder, zr::folderOf(offered)))
        return;
    // The usual folder gives an empty setting even when it was chosen by hand; any other is stored
    // without its last slash.
    const bool isUsual = FileSystem::equivalent(folder, getSysVarString(L"PlotToFilePath"));
    get_plot_environment()->host_services().setPlotToFileLocation(isUsual ? ZrString()
                                                                          : folder.trimRight(L"/"));
}

// name goes in as the offer and comes back as the choice; it stays as it was when false is
// returned. A target that can't be written is told and asked for again.
bool ZorvPlotInternalServices::promptPlotFileName(const ZrPlPlotConfig* device, ZrString& name) const
{
    const ZrString extension = GetFileExtension(device);
    for (;;) {
        // Begins again from the offer each time, not from the name that was just refused.
        ZrString chosen = name;
        const int answer = askFileName(rcCoreMsg(Message::PlotFileTitle), name, extension,
                                       FileRequest::ForSaving | FileRequest::TakesDevices,
                                       rcCoreMsg(Message::AskPlotFile), nullptr, chosen);
        if (answer != FileRequest::Given && answer != FileRequest::Default)
            return false;
        CProxyInetImp& net = *CProxyInet::GetProxyInet();
        // Goes on with the remote name where the chosen one stands for it, so that isURL below
        // judges that.
        if (ZrString remote; net.IsRemoteFile(chosen, remote) && !remote.empty())
            chosen = remote;
        constexpr int sends = 1;
        ZrString local;
        if (zrdbHostApplicationServices()->isURL(chosen)
                ? net.TransferFile(chosen, local, sends, true) == CProxyInetImp::kIsRemote
                : canBeWritten(chosen)) {
            // Has to come before name is overwritten, since it compares both.
            keepChosenFolder(name, chosen);
            name = chosen;
            return true;
        }
        say(Message::PlotNotWritten, chosen);
    }
}

// window gives the corners to start from and is changed only if an answer was given. With
// highlight the redraw follows any answer, also a broken-off one.
Answer ZorvPlotInternalServices::getWindow(bool highlight, DisplayRect& window)
{
    ZrGePoint2d low(window.xMin, window.yMin), high(window.xMax, window.yMax);
    const Answer answer = askWindow(low, high, {.question = Message::AskPlotWindow, .replaces = highlight});
    if (highlight)
        redrawViewport();
    if (answer.isGiven())
        window = {low.x, low.y, high.x, high.y};
    clearETXCommandDelimiterIfNecessary();
    return answer;
}

void ZorvPlotInternalServices::setCommandCancelledState(bool cancelled)
{
    if (CommandProcessor* const processor = GetCommandProcessor())
        processor->setCommandWasCancelled(cancelled);
}
bool ZorvPlotInternalServices::clearETXCommandDelimiterIfNecessary()
{
    // No active throat counts as one with nothing pending. Without a cancel, or while input waits,
    // the end of input stays as it is.
    const CCmdThroat* const throat = GetActiveCmdThroat();
    if (!cancel() || (throat && throat->InputPending(false)))
        return false;
    documentInput()->end = InputEnd::Neutral;
    return true;
}
