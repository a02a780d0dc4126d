// Who takes what objects draw, in place of the viewports.
#pragma once

#include <array>
#include <memory>
#include <vector>

#include "base/forward.h"
#include "geometry/points.h"
#include "graphics/words.h"

struct glineseg;
namespace zr
{
struct SharedPicture;
}

using PictureFrame = std::array<ZrGePoint3d, 4>; // from the upper left corner clockwise, in the world

// Places in the world. How things look tells the context that draws them.
class Output
{
public:
    virtual ~Output() = default;
    virtual void line(const glineseg& piece) = 0; // grows by the thickness in force
    virtual void face(const std::vector<ZrGePoint3d>& corners) = 0;
    // Whether letters of outline fonts and pictures are faces there, in place of their lines.
    virtual bool wantsFaces() const { return false; }
    // Seen within the outline, which lies in its plane.
    virtual void picture(const std::shared_ptr<const zr::SharedPicture>&, const PictureFrame&,
                         const std::vector<ZrGePoint3d>& /*outline*/)
    {
    }
};

// Where a context draws what belongs to no object of the drawing: previews, marks beside the pointer, copies
// that are only measured.
struct DrawingPlace {
    DrawingMode mode = kMainMode; // of the viewports
    Output* output = nullptr;     // in their place; it gets curves, texts and pictures as lines and faces
    bool asLines = false;         // curves and texts, too: faces may hide parts of them
    // The only one; for threads that draw beside the program's own. Null: those that are drawn into now.
    ZrViewport* viewport = nullptr;
    void (*whenPartBegins)() = nullptr; // may stop it
};

// While it lives, the viewports get curves and texts of the drawing's objects as lines.
class AsLinesScope
{
public:
    AsLinesScope();
    ~AsLinesScope();
    AsLinesScope(const AsLinesScope&) = delete;
    AsLinesScope& operator=(const AsLinesScope&) = delete;

private:
    const bool m_before;
};

bool goesToViewports(); // what is drawn now
bool isTakenWhole();    // by them: also curves, texts and pictures
bool areLettersFaces(); // those of outline fonts
bool arePicturesFaces();
