// Who takes what objects draw, in place of the viewports.
#pragma once

#include <array>
#include <memory>
#include <vector>

#include "geometry/points.h"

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
    virtual void picture(const std::shared_ptr<const zr::SharedPicture>&, const PictureFrame&) {}
};

// While it lives, all goes there: curves, texts and pictures as their lines and faces.
class OutputScope
{
public:
    explicit OutputScope(Output& output);
    ~OutputScope();
    OutputScope(const OutputScope&) = delete;
    OutputScope& operator=(const OutputScope&) = delete;

private:
    Output* const m_before;
};

// While it lives, the viewports get curves and texts as lines, too: faces may hide parts of them.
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
void takeAsFace(const std::shared_ptr<const zr::SharedPicture>& picture, const PictureFrame& frame);
