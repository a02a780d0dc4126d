// What stands behind the objects of a view: its own background, or the usual one. In perspective that is the
// sky above a ground at height 0.
#pragma once

#include <memory>

struct FacePixels;
struct SeenWindow;
class Scenery;
class ZrViewport;

class SpaceBackground
{
public:
    explicit SpaceBackground(const ZrViewport& viewport);
    ~SpaceBackground();

    bool isOwn() const { return m_isOwn; } // else the display has the same below all views
    void layUnder(FacePixels& pixels, const SeenWindow& seen) const;

private:
    bool m_isOwn = false;
    std::unique_ptr<Scenery> m_scenery;
};
