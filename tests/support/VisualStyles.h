// A drawing with visual styles, and somebody who shows them: views in space without a picture.
#pragma once

#include "support/Drafting.h"

#include "application/current_drawing.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbXrecord.h"
#include "viewports/graphics_view.h"
#include "viewports/view_parameters.h"
#include "viewports/ZrViewport.h"

// Draws nothing and remembers what a test can ask for later: the last camera, whether the border
// shows, and how many wireframes are on.
struct SpaceView : ZrGsView {
    void setCamera(const ZrViewParameters& given) override { seen = given; }
    ZrViewParameters camera() const override { return seen; }
    void setViewport(const PixelRect&) override {}
    void setVisualStyle(ZrDbObjectId) override {}
    int visualStyleType() const override { return 7; }
    void setBackground(ZrDbObjectId) override {}
    ZrDbObjectId background() const override { return {}; }
    void setBorder(unsigned, bool isVisible) override { hasBorder = isVisible; }
    void freezeLayer(ZrDbObjectId) override {}
    void clearFrozenLayers() override {}
    // Counts the balance without noting which object was meant: on, on, off leaves 1, and 0 means
    // that as many were switched off as on.
    void showAsWireframe(ZrDbObjectId, bool on) override { wireframes += on ? 1 : -1; }
    void invalidate() override {}
    bool getSnapShot(ZrGiImageBGRA32&) const override { return false; }
    ZrViewParameters seen;
    bool hasBorder = true;
    int wireframes = 0;
};

// A kernel that can show exactly one style. It is registered from its constructor to its
// destructor, so it has to outlive what a test does with the views it creates.
struct SpaceKernel : ZrGsGraphicsKernel {
    explicit SpaceKernel(ZrDbObjectId style) : shown(style) { ZrGsManager::registerKernel(this); }
    ~SpaceKernel() override { ZrGsManager::unregisterKernel(this); }
    bool shows(ZrDbObjectId style) const override { return style == shown; }
    std::unique_ptr<ZrGsView> createView(ZrViewport&) override { return std::make_unique<SpaceView>(); }
    // Compared anew at each call of shows(), so a test may change it while the kernel is
    // registered.
    ZrDbObjectId shown;
};

class VisualStyles : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        inCommand([&] {
            flat = add(flatVisualStyle);
            shaded = add(L"Shaded");
            hidden = add(L"Hidden");
        });
    }
    // Files an empty record under the name in the dictionary of visual styles, which is enough to
    // get an id. If setAt fails, the expectation notes it and the test still goes on.
    ZrDbObjectId add(const wchar_t* name)
    {
        const ZrDbObjectPointer<ZrDbDictionary> styles(database()->visualStyleDictionaryId(),
                                                       ZrDb::kForWrite);
        ZrDbObjectId id;
        auto* const made = new ZrDbXrecord;
        EXPECT_EQ(styles->setAt(name, made, id), Zorv::eOk);
        made->close();
        return id;
    }
    // Sets the style of the current viewport within a command. The status comes out through the
    // captured variable, so a test can expect a refusal as well as a success.
    Zorv::ErrorStatus show(ZrDbObjectId style)
    {
        Zorv::ErrorStatus status = Zorv::eOk;
        inCommand([&] { status = GetCurVP()->setVisualStyleId(style); });
        return status;
    }
    ZrDbObjectId flat, shaded, hidden;
};
