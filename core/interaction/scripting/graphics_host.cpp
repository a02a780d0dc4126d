// What the program does for graphics kernels of modules.
#include "application/current_drawing.h"
#include "display/display_services.h"
#include "regeneration/plot_queries.h"
#include "regeneration/redraw.h"
#include "scripting/application_files.h"
#include "variables/system_variables.h"
#include "viewports/graphics_view.h"

namespace
{
// Passes the questions and wishes of the graphics kernels on to the program's own functions. It
// holds no state; creating it is what registers it with the manager.
class ZrApGsHostImp final : public IZrGsHost
{
public:
    ZrApGsHostImp() { ZrGsManager::setHost(this); }

    int getEnv(const wchar_t* name, wchar_t* buffer, std::size_t size) override
    {
        return zredGetEnv(name, buffer, size);
    }
    int findFile(const wchar_t* name, wchar_t* buffer, std::size_t size) override
    {
        return zredFindFile(name, buffer, size);
    }
    int getVar(const wchar_t* name, resbuf* value) override { return zredGetVar(name, value); }
    bool isUpdateDisplayPaused() override { return zredIsUpdateDisplayPaused(); }
    void updateDisplay() override { zredUpdateDisplay(); }
    void redraw() override { redrawAll(); }
    void needResize() override { fitDrawingsToWindows(); }
    // Without a current drawing nothing is being plotted, and inPlot() is not even asked.
    bool isPlotting() override { return curDwg && inPlot(); }
};

// Nobody uses this by name: its constructor does the registering while static objects are built,
// and it lasts until the program ends, so the manager's pointer stays valid.
ZrApGsHostImp host;
} // namespace
