/*
 * Builds a small scene of a box and a cone, paints it in the given style and lays the result on a
 * plain sky colour. The constructor of Sample fills the model, the lines and the list of corners;
 * picture() then finds a view that holds all these corners and leaves the painting to pictureOf().
 * The scene is built anew for each sample.
 */
#include "spaceviews/StyleSample.h"

#include <cmath>
#include <numbers>

#include "spaceviews/SeenWindow.h"
#include "spaceviews/ShownFaces.h"
#include "spaceviews/SpaceModel.h"
#include "spaceviews/SpacePicture.h"

namespace
{
using Corners = std::vector<ZrGePoint3d>;

class Sample
{
public:
    // The two bodies cut into each other: the foot of the cone reaches x = -1.4 + 1.25 = -0.15,
    // while the box begins at x = -0.75.
    Sample()
    {
        addBox(1.5, 1.85, 2.3, 0xFF0000);
        addCone({-1.4, -0.75, 0}, 1.25, 3.8, 0x0000A3);
    }

    FacePixels picture(const ZrGiVisualStyle& style, int width, int height)
    {
        const FaceLook look = lookOf(style);
        // The cast keeps the ratio from being cut to a whole number: 300 by 200 has to give 1.5,
        // not 1.
        const SeenWindow seen(view(static_cast<double>(width) / height), static_cast<double>(width) / height,
                              height);
        // A style that hides no lines gets no faces at all, so that every line is painted through
        // to the front.
        const auto faces = look.hidesLines ? facesOf(m_model, seen, look) : nullptr;
        return pictureOf(faces.get(), m_lines, seen, width, height);
    }

private:
    void add(const std::vector<Corners>& faces, const std::vector<Corners>& edges, std::uint32_t colour)
    {
        constexpr std::uint32_t opaque = 0xFF000000;
        m_model.add(faces, opaque | colour);
        // An edge of n corners gives n - 1 lines. They belong to no object, so pictureOf() tells
        // by their places whether they lie on a face.
        for (const Corners& edge : edges)
            for (std::size_t i = 1; i < edge.size(); ++i)
                m_lines.push_back({edge[i - 1], edge[i], colour, nullptr});
        for (const Corners& face : faces)
            m_corners.insert(m_corners.end(), face.begin(), face.end());
    }

    // Upon the ground, in the middle.
    void addBox(double x, double y, double z, std::uint32_t colour)
    {
        // Corners 0 to 3 go round the foot from the left front one, and 4 to 7 lie above them.
        // Corner 6 is right, behind and on top: (0.75, 0.925, 2.3) for the box of the sample.
        const auto at = [=](int corner) {
            const bool isRight = corner % 4 == 1 || corner % 4 == 2, isBehind = corner % 4 > 1;
            return ZrGePoint3d(isRight ? x / 2 : -x / 2, isBehind ? y / 2 : -y / 2, corner < 4 ? 0 : z);
        };
        // Seen from outside, the corners of each side run counterclockwise. Keep that order when
        // changing the table.
        constexpr int sides[][4] = {{0, 1, 5, 4}, {1, 2, 6, 5}, {2, 3, 7, 6},
                                    {3, 0, 4, 7}, {0, 3, 2, 1}, {4, 5, 6, 7}};
        std::vector<Corners> faces, edges;
        for (const auto& [a, b, c, d] : sides) {
            faces.push_back({at(a), at(b), at(c), at(d)});
            edges.push_back({at(a), at(b), at(c), at(d), at(a)});
        }
        add(faces, edges, colour);
    }

    void addCone(const ZrGePoint3d& centre, double radius, double height, std::uint32_t colour)
    {
        constexpr int segments = 32;
        const ZrGePoint3d tip = centre + ZrGeVector3d(0, 0, height);
        Corners rim;
        // The rim has 33 points for 32 segments. The remainder makes the last angle exactly 0
        // again, so the rim closes without a gap from rounding.
        for (int i = 0; i <= segments; ++i) {
            const double angle = 2 * std::numbers::pi * (i % segments) / segments;
            rim.push_back(centre + ZrGeVector3d(std::cos(angle), std::sin(angle), 0) * radius);
        }
        std::vector<Corners> faces, edges{rim};
        for (std::size_t i = 1; i < rim.size(); ++i)
            faces.push_back({rim[i - 1], rim[i], tip});
        // Only every eighth point of the rim, four in all, gets a line to the tip; the borders
        // between the other triangles stay without one.
        for (std::size_t i = 0; i < segments; i += segments / 4)
            edges.push_back({rim[i], tip});
        add(faces, edges, colour);
    }

    // All of it, and a little more.
    pview view(double aspectRatio) const
    {
        constexpr double margin = 1.08;
        pview view;
        view.direction = {6.3, -8.45, 8.7};
        // This view has only its direction yet; it serves to measure the corners, from which
        // centre and height follow.
        const ViewProjection seen(view, aspectRatio);
        // It starts inside out, so that the first corner alone sets all four sides.
        DisplayRect all{HUGE_VAL, HUGE_VAL, -HUGE_VAL, -HUGE_VAL};
        for (const ZrGePoint3d& corner : m_corners) {
            const ZrGePoint3d place = seen.toDisplay(corner);
            all = all.united({place.x, place.y, place.x, place.y});
        }
        view.centre = all.centre();
        // The height has to do for the width, too. At a ratio of 1, a scene 4 wide and 3 high
        // needs 4 * 1.08 = 4.32.
        view.height = margin * std::max(all.height(), all.width() / aspectRatio);
        return view;
    }

    SpaceModel m_model;
    std::vector<SpaceLine> m_lines;
    Corners m_corners;
};
} // namespace

Imvel::Image sampleOf(const ZrGiVisualStyle& style, int width, int height)
{
    constexpr std::uint32_t opaque = 255, sky = 0x66CCCC;
    FacePixels pixels = Sample().picture(style, width, height);
    for (std::uint32_t& pixel : pixels.colours) {
        const std::uint32_t alpha = pixel >> 24;
        std::uint32_t mixed = opaque << 24;
        // Each channel is mixed by alpha: 0 leaves the sky, 255 the pixel itself. Red 255 at alpha
        // 128 over the sky's 102 gives (255 * 128 + 102 * 127) / 255 = 178. The division comes
        // before the shift, so no remainder spills into the channel below.
        for (const int shift : {16, 8, 0})
            mixed |= ((pixel >> shift & 255) * alpha + (sky >> shift & 255) * (opaque - alpha)) / opaque
                     << shift;
        pixel = mixed;
    }
    return zr::imageFromFrame(pixels.colours.data(), width, height, pixels.width);
}
