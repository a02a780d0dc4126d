// The program's own renderer shows all visual styles but the flat one.
#include "database/open_objects.h"
#include "database/ZrDbVisualStyle.h"
#include "spaceviews/DisplayedView.h"
#include "spaceviews/OffScreenView.h"

namespace
{
class SpaceKernel final : public ZrGsGraphicsKernel
{
public:
    // Registers its own address, which is why copying is ruled out.
    SpaceKernel() { ZrGsManager::registerKernel(this); }
    ~SpaceKernel() override { ZrGsManager::unregisterKernel(this); }
    SpaceKernel(const SpaceKernel&) = delete;
    SpaceKernel& operator=(const SpaceKernel&) = delete;

    bool shows(ZrDbObjectId style) const override
    {
        // The id has to open as a visual style before its database is asked for, so a null id or
        // another kind of object gives false.
        return ZrDbObjectPointer<ZrDbVisualStyle>(style) &&
               style != visualStyleNamed(style.database(), flatVisualStyle);
    }
    std::unique_ptr<ZrGsView> createView(ZrViewport& viewport) override
    {
        return std::make_unique<DisplayedView>(viewport);
    }
    bool coversViewports() const override { return false; }
    std::unique_ptr<ZrGsView> createOffScreenView() override { return std::make_unique<OffScreenView>(); }
};

// Being constructed is its whole use: it registers when the program's statics are set up and
// leaves when they are destroyed.
const SpaceKernel kernel;
} // namespace
