// The current viewport while its view moves: quick pictures of the drawing lie over it, made from faces and
// lines that were gathered once. The drawing itself, and the viewport's own view, stay as they are.
#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "base/forward.h"
#include "spaceviews/FaceLook.h"
#include "spaceviews/SpaceLines.h"

class SpaceModel;
struct FacePixels;
struct SeenWindow;
struct pview;

class MovingView
{
public:
    // `draw`: what is shown instead of the drawing, if anything is.
    explicit MovingView(DrawCopies draw = {});
    ~MovingView(); // the drawing is seen again
    MovingView(const MovingView&) = delete;
    MovingView& operator=(const MovingView&) = delete;

    // How deep most of what is in the window lies, from the target towards the eye. None: the window is
    // empty.
    std::optional<double> depthInWindow();

    void show(const pview& view); // nothing, where the user has interrupted the gathering
    void hide();                  // until the next one

    // How the viewport is seen now, for what lies over it.
    static SeenWindow seenIn(const ZrViewport& viewport);

private:
    void gather();

    ZrViewport* const m_viewport; // null: none is current
    const FaceLook m_look;
    const DrawCopies m_draw;
    std::shared_ptr<SpaceModel> m_model; // null: no faces are shown
    SpaceLines m_lines;
    bool m_isGathered = false;
    std::uint64_t m_shown = 0; // the segment of the picture
    std::unique_ptr<const SeenWindow> m_seen;
    static inline const MovingView* moving = nullptr; // whose picture is seen
};
