/*
 * Makes snapshots of the drawing with a camera, style, background and frozen layers of its own,
 * without using the screen. createModel keeps the models sorted from bottom to top. getSnapShot
 * sets up an invisible copy of the current viewport, and paint lets the models gather for it, lays
 * their pictures over each other and puts the background under them. If the user interrupts the
 * gathering, there is no snapshot.
 */
#include "spaceviews/OffScreenView.h"

#include <algorithm>
#include <cmath>

#include "application/current_drawing.h"
#include "base/ZrScopeGuard.h"
#include "database/open_objects.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbVisualStyle.h"
#include "regeneration/hidden_lines.h"
#include "spaceviews/GatheredModel.h"
#include "spaceviews/Scenery.h"
#include "spaceviews/SeenWindow.h"
#include "spaceviews/ShownFaces.h"
#include "spaceviews/SpaceBackground.h"
#include "spaceviews/SpacePicture.h"
#include "viewports/current_viewport.h"
#include "viewports/generation_list.h"
#include "viewports/ZrVSUtil.h"

OffScreenView::~OffScreenView() = default;

int OffScreenView::visualStyleType() const
{
    return ZrVSUtil::typeOf(m_style);
}

void OffScreenView::freezeLayer(ZrDbObjectId layer)
{
    m_frozenLayers.insert(layer);
    // What the models have gathered depends on the layers that are frozen, so it can't be used
    // again.
    invalidate();
}

void OffScreenView::clearFrozenLayers()
{
    m_frozenLayers.clear();
    invalidate();
}

void OffScreenView::invalidate()
{
    for (GatheredModel* const each : m_models)
        each->invalidate();
}

std::unique_ptr<ZrGsModel> OffScreenView::createModel(ZrGsModel::RenderType type, int order, bool)
{
    auto made = std::make_unique<GatheredModel>(type, order);
    // The new model goes before the first that it is below. With orders 1 and 3 of the same type,
    // 2 lands between them; equals stay in the order they were made. paint relies on this order.
    const auto place = std::ranges::find_if(m_models, [&](const auto* each) { return made->isBelow(*each); });
    m_models.insert(place, made.get());
    // The caller owns the model and the list has just its address, so removeModel must be called
    // before the model is destroyed.
    return made;
}

bool OffScreenView::add(ZrGiDrawable* drawable, ZrGsModel& model)
{
    if (drawable)
        model.onAdded(drawable, nullptr);
    return drawable;
}

void OffScreenView::erase(const ZrGiDrawable* drawable, ZrGsModel& model)
{
    static_cast<GatheredModel&>(model).erase(drawable);
}

void OffScreenView::removeModel(ZrGsModel& model)
{
    std::erase(m_models, &model);
}

namespace
{
// Both may let through what is behind them.
std::uint32_t over(std::uint32_t below, std::uint32_t above)
{
    constexpr double opaque = 255;
    constexpr std::uint32_t rgb = 0xFFFFFF;
    // The lower colour counts by what the upper one lets through. An alpha of 128 over an opaque
    // colour gives shares of about 0.502 and 0.498, together opaque again.
    const double upper = (above >> 24) / opaque, lower = (below >> 24) / opaque * (1 - upper);
    // An opaque upper colour hides the lower, and a clear one changes nothing. If both are clear,
    // this also avoids a division by zero below.
    if (upper == 0 || lower == 0)
        return upper == 0 ? below : above;
    const auto alpha = static_cast<std::uint32_t>(std::lround((upper + lower) * opaque));
    return alpha << 24 | mixedColour(below & rgb, above & rgb, upper / (upper + lower));
}

// Faces may have a row more at the top, and a column at the right.
void layOver(FacePixels& below, const FacePixels& above)
{
    for (int y = 0; y < below.height; ++y)
        for (int x = 0; x < below.width; ++x) {
            // y counts from the bottom while rows are stored from the top, so pictures of
            // different sizes meet at the lower left. For y = 0 and x = 0, one of 100 by 50 gives
            // 4900 and one of 101 by 51 gives 5050.
            const auto place = [&](const FacePixels& picture) {
                return static_cast<std::size_t>(picture.height - 1 - y) *
                           static_cast<std::size_t>(picture.width) +
                       static_cast<std::size_t>(x);
            };
            std::uint32_t& colour = below.colours[place(below)];
            colour = over(colour, above.colours[place(above)]);
        }
}
} // namespace

bool OffScreenView::paint(ZrViewport& unseen, FacePixels& picture) const
{
    const FaceLook look = lookOf(unseen);
    const SeenWindow seen(unseen.settings().view, static_cast<double>(picture.width) / picture.height,
                          picture.height);
    for (auto first = m_models.begin(); first != m_models.end();) {
        // The models are sorted by type, so there are at most two runs: those up to Sprites, whose
        // faces hide each other's lines, and those above, which are laid over the result and
        // aren't hidden by it.
        const auto end = std::find_if(first, m_models.end(), [=](const GatheredModel* each) {
            return each->isAboveFaces() != (*first)->isAboveFaces();
        });
        const auto faces = look.hidesLines ? std::make_shared<ShownFaces>(seen, look) : nullptr;
        std::vector<SpaceLine> lines;
        for (; first != end; ++first) {
            if (!(*first)->gather(unseen, look.hidesLines))
                return false;
            for (const std::shared_ptr<SpaceModel>& each : (*first)->faces())
                addFaces(*faces, *each, seen);
            lines.insert(lines.end(), (*first)->lines().begin(), (*first)->lines().end());
        }
        layOver(picture, pictureOf(faces.get(), lines, seen, picture.width, picture.height));
    }
    // This comes last, as it fills in behind what all the models have drawn.
    SpaceBackground(unseen).layUnder(picture, seen);
    return true;
}

bool OffScreenView::getSnapShot(ZrGiImageBGRA32& image) const
{
    const ZrViewport* const current = GetCurVP();
    // An empty window would also mean a division by its height below.
    if (!current || m_window.isEmpty())
        return false;
    const OverrideCurrentVp before;
    ZrViewport unseen(*current);
    unseen.InitInvisibleViewport();
    // Every way out has to free the viewport, also when paint fails. The guard is declared after
    // `unseen` and so ends before it.
    const ZrScopeGuard end([] {}, [&] { unseen.FreeInvisibleViewport(); });
    const double aspectRatio = static_cast<double>(m_window.width()) / m_window.height();
    unseen.ReshapeInvisibleViewport(aspectRatio);
    pview& view = unseen.settings().view;
    m_camera.applyTo(view, aspectRatio);
    view.visualStyle = m_style;
    view.background = m_background;
    view.renderMode = static_cast<short>(m_style.isNull() ? ShadeMode::Wireframe : shadeModeOf(m_style));
    // The copy starts with the frozen layers of the current viewport; they make way for those of
    // this view. A layer that can't be opened is skipped.
    unseen.FreeFrozenLayerBitmap();
    for (const ZrDbObjectId each : m_frozenLayers)
        if (const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(each); layer)
            unseen.AddFrozenLayertoBitmap(layer->tableIndex());
    // The view has to be complete by now, as models gather and paint with this viewport.
    unseen.EstablishViewTransform();
    unseen.RecalculateScaling();
    const GenerationListScope alone(std::vector{&unseen});
    FacePixels picture{m_window.width(), m_window.height(), {}};
    // New pixels are 0, thus clear, so the first picture laid over them is taken as it is.
    picture.colours.resize(static_cast<std::size_t>(picture.width) *
                           static_cast<std::size_t>(picture.height));
    if (!paint(unseen, picture))
        return false;
    // Moved here after success, so a failed call leaves the previous pixels alone. The image gets
    // their address, and the next snapshot replaces them.
    m_pixels = std::move(picture.colours);
    image = {static_cast<unsigned>(picture.width), static_cast<unsigned>(picture.height),
             reinterpret_cast<const ZrGiPixelBGRA32*>(m_pixels.data())};
    return true;
}
