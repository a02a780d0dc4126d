// The tabs of the layouts of a drawing, which nobody sees: Ctrl with the paging keys goes from one to the
// next.
#pragma once

#include "runtime/ZrString.h"

#include <string>
#include <vector>

#include "host/face.h"
#include "viewports/ZrApLayoutBarImp.h"

class LayoutTabs final : public IZrApZorvLayoutBar
{
public:
    explicit LayoutTabs(Face& face) : m_face(face) {}

    // They are read when somebody wants another one, and none is ever chosen together with others.
    void enable(bool enabled) override { m_isEnabled = enabled; }
    void update() override { m_face.layoutsChanged(); }
    void deselectAllLayoutTabs() override {}
    bool switchToPreviousOrNextTab(bool next) override;

    std::vector<ZrString> names() const;               // of the current drawing, in order
    std::string pictureOf(const ZrString& name) const; // a PNG file; empty: there is none yet
    bool switchTo(const ZrString& name);               // false: it stays
    // Names come with drawings of strangers, and what follows a line end would be typed as a command.
    static bool canBeTyped(const ZrString& name);

private:
    Face& m_face;
    bool m_isEnabled = true;
};
