/*
 * Lays what modules add to a viewport's models over its drawing as transients, and makes snapshots
 * of the viewport. A model from createModel is a TransientModel: it hands drawables to the
 * transient manager for this one viewport and remembers those taken in, so that its destructor can
 * take them off again. Background and visual style are kept in the viewport itself, and changes
 * there set its regen marks. The camera is the view's own and counts for snapshots.
 */
#include "spaceviews/DisplayedView.h"

#include <set>
#include <utility>

#include "gi/ZrGiTransientManager.h"
#include "imaging/image.h"
#include "regeneration/hidden_lines.h"
#include "transients/text_and_pictures.h"
#include "transients/ZrTransientManagerService.h"
#include "viewports/regen_marks.h"
#include "viewports/view_thumbnails.h"
#include "viewports/ZrViewport.h"
#include "viewports/ZrVSUtil.h"

namespace
{
// A type without a mode here yields kNoTransientMode, for which createModel gives no model at all.
ZrGiTransientDrawingMode modeOf(ZrGsModel::RenderType type)
{
    switch (type) {
    case ZrGsModel::Main: return kTransientAmongObjects;
    case ZrGsModel::Sprites: return kTransientIn3d;
    case ZrGsModel::Direct: return kTransientPreview;
    case ZrGsModel::Highlight:
    case ZrGsModel::SelectionHighlight: return kTransientHighlight;
    case ZrGsModel::Topmost: return kTransientTopmost;
    case ZrGsModel::Contrast: return kTransientFeedback;
    default: return kNoTransientMode;
    }
}

class TransientModel final : public ZrGsModel
{
public:
    TransientModel(int viewport, RenderType type, int order)
        : m_viewports{viewport}, m_mode(modeOf(type)), m_order(order)
    {
    }
    ~TransientModel() override
    {
        // This calls takeOff, as erase would change the set while the loop walks through it.
        for (const ZrGiDrawable* const each : m_shown)
            takeOff(each);
    }

    void onAdded(ZrGiDrawable* child, ZrGiDrawable* parent) override
    {
        // A child with a parent goes to the manager under that parent and doesn't get into
        // m_shown, so the destructor doesn't take it off by itself. One without a parent is added
        // as if by add.
        if (ZrGiTransientManager* const transients = zrgiGetTransientManager(); transients && parent)
            transients->addChildTransient(child, parent);
        else
            add(child);
    }
    void onModified(ZrGiDrawable* drawable, ZrGiDrawable* parent) override
    {
        if (ZrGiTransientManager* const transients = zrgiGetTransientManager(); transients && parent)
            transients->updateChildTransient(drawable, parent);
        else if (transients)
            transients->updateTransient(drawable, m_viewports);
    }
    void onErased(const ZrGiDrawable* child, ZrGiDrawable* parent) override
    {
        if (ZrGiTransientManager* const transients = zrgiGetTransientManager(); transients && parent)
            transients->eraseChildTransient(const_cast<ZrGiDrawable*>(child), parent);
        else
            erase(child);
    }

    bool add(ZrGiDrawable* drawable)
    {
        ZrGiTransientManager* const transients = zrgiGetTransientManager();
        // What the manager refuses isn't remembered, so nothing is taken off later that wasn't put
        // there by this model.
        const bool isShown = transients && transients->addTransient(drawable, m_mode, m_order, m_viewports);
        if (isShown)
            m_shown.insert(drawable);
        return isShown;
    }
    void erase(const ZrGiDrawable* drawable)
    {
        // The set tells whether this model shows the drawable. For a stranger, or on a second
        // call, the manager isn't asked.
        if (m_shown.erase(drawable))
            takeOff(drawable);
    }

private:
    void takeOff(const ZrGiDrawable* drawable) // only its address counts
    {
        if (ZrGiTransientManager* const transients = zrgiGetTransientManager())
            transients->eraseTransient(const_cast<ZrGiDrawable*>(drawable), m_viewports);
    }

    const ZrGiTransientManager::Viewports m_viewports;
    const ZrGiTransientDrawingMode m_mode;
    const int m_order;
    std::set<const ZrGiDrawable*> m_shown;
};
} // namespace

int DisplayedView::visualStyleType() const
{
    return ZrVSUtil::typeOf(m_viewport.visualStyleId());
}

void DisplayedView::setBackground(ZrDbObjectId background)
{
    ZrDbObjectId& shown = m_viewport.settings().view.background;
    // The exchange returns the old background, which is compared with the new one. Setting the
    // same one again asks for no refresh, and a mark that is already set stays.
    m_viewport.regenMarks().needsRefresh |= std::exchange(shown, background) != background;
}

ZrDbObjectId DisplayedView::background() const
{
    return m_viewport.settings().view.background;
}

void DisplayedView::invalidate()
{
    RegenMarks& marks = m_viewport.regenMarks();
    marks.model = nullptr;
    marks.lines = {};
    marks.needsRefresh = true;
}

bool DisplayedView::getSnapShot(ZrGiImageBGRA32& image) const
{
    followChangedFaces();
    pview view = m_viewport.to_pview();
    // The camera goes into a copy of the view, so a snapshot doesn't move the viewport.
    if (!(m_camera == ZrViewParameters::extract(m_viewport))) // somebody has moved it
        m_camera.applyTo(view, m_viewport.settings().aspectRatio);
    const Imvel::Image picture =
        pictureOfView(m_viewport, view, m_viewport.pixelWidth(), m_viewport.pixelHeight());
    // The image gets the address of these pixels. They are in a member because a local vector
    // would be gone on return; the next snapshot replaces them.
    m_pixels = pixelsOf(picture);
    image = {static_cast<unsigned>(picture.width()), static_cast<unsigned>(picture.height()),
             m_pixels.data()};
    return !picture.isEmpty();
}

std::unique_ptr<ZrGsModel> DisplayedView::createModel(ZrGsModel::RenderType type, int order, bool)
{
    if (modeOf(type) == kNoTransientMode)
        return nullptr;
    return std::make_unique<TransientModel>(m_viewport.windowNumber(), type, order);
}

bool DisplayedView::add(ZrGiDrawable* drawable, ZrGsModel& model)
{
    return drawable && static_cast<TransientModel&>(model).add(drawable);
}

void DisplayedView::erase(const ZrGiDrawable* drawable, ZrGsModel& model)
{
    // The cast isn't checked at run time: the model has to come from createModel of this class.
    static_cast<TransientModel&>(model).erase(drawable);
}
