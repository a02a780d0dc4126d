// Sizes beside what is dragged: which of them are shown, and their pictures.
#include "application/current_drawing.h"
#include "application/ZrApColorSettings.h"
#include "database/ZrDbDimData.h"
#include "dragging/private/drag_state.h"
#include "dragging/shown_sizes.h"
#include "dragging/ZrDynamicDimManager.h"
#include "gi/ZrGiSubEntityTraits.h"
#include "requests/DocumentInput.h"
#include "requests/dynamic_input_mode.h"
#include "selected/SSet.h"
#include "transients/transient_calls.h"
#include "variables/system_variables.h"
#include "viewaids/viewport_colours.h"

namespace
{

// Draws what the dimension draws, and can outlive it.
class ZrTransientDynDim : public ZrGiDrawable
{
public:
    void setDim(ZrDbDimension* dimension) { m_dimension = dimension; }

private:
    ZrDbDimension* m_dimension = nullptr;

    unsigned subSetAttributes(ZrGiDrawableTraits* traits) override
    {
        if (!m_dimension)
            return 0;
        if (traits) { // never as new objects, whose colour or dashes may make it unreadable
            traits->setTrueColor(entityColourFor(*GetCurVP(), InterfaceColour::ModelSize));
            traits->setLineWeight(ZrDb::kWidth025);
        }
        // The dimension gets no traits, so it can't replace the colour and line weight set above;
        // only the flags it returns are passed on.
        return m_dimension->setAttributes(nullptr);
    }
    bool subWorldDraw(ZrGiWorldDraw* draw) override { return !m_dimension || m_dimension->worldDraw(draw); }
    void subViewportDraw(ZrGiViewportDraw* draw) override
    {
        if (m_dimension)
            m_dimension->viewportDraw(draw);
    }
};

// What the user wants to see of the sizes.
class ShownDimensions
{
public:
    explicit ShownDimensions(const ZrDynamicDimManager& manager) : m_manager(manager)
    {
        const bool isOn = dynamicInputMode() > 0;
        // While dynamic input is off, DYNDIVIS isn't asked and the kinds chosen in DYNDIGRIP
        // decide alone.
        m_which = isOn ? getSysVarInt(L"DYNDIVIS") : Chosen;
        m_chosen = static_cast<unsigned>(getSysVarInt(L"DYNDIGRIP"));
    }

    // The flags that hide a size come first and win over both settings. Data without a dimension
    // is turned away here too, and updateDynamicDimension relies on that.
    bool contains(int index) const
    {
        const ZrDbDimData* const data = m_manager.dimData()[index];
        if (!data || !data->dimension || data->has(DimDataFlag::NeverShown) ||
            (data->has(DimDataFlag::HiddenWhileZero) && data->dimension->measurement() == 0))
            return false;
        if (m_which == Chosen)
            return isSizeWanted(data, m_chosen);
        // Sizes that can't be edited are shown whatever the focus. With DYNDIVIS 1, focus on 2 and
        // 3 as the next editable one, sizes 2 and 3 appear while an editable size 0 stays hidden;
        // with DYNDIVIS 0 only 2 is left of these.
        return !data->has(DimDataFlag::Editable) || index == m_manager.focalIndex() ||
               (m_which == FocusAndNext && index == m_manager.nextEditableIndex());
    }

private:
    enum { OnlyFocus = 0, FocusAndNext = 1, Chosen = 2 }; // DYNDIVIS
    const ZrDynamicDimManager& m_manager;
    int m_which = Chosen;
    unsigned m_chosen = 0; // DYNDIGRIP
};

} // namespace

// Pictures

struct ZrDimTransientReplacer::Pair {
    // Members are destroyed in reverse order, so the replacer below goes first and never holds a
    // drawable that is gone.
    ZrTransientDynDim drawable; // outlives its picture
    ZrTransientReplacer replacer{ZrTransientReplacer::kFollows};
};

// These are defaulted here and not in the class, because destroying the owned pairs needs the
// complete Pair.
ZrDimTransientReplacer::ZrDimTransientReplacer() = default;
ZrDimTransientReplacer::~ZrDimTransientReplacer() = default;
ZrDimTransientReplacer::ZrDimTransientReplacer(ZrDimTransientReplacer&&) noexcept = default;
ZrDimTransientReplacer& ZrDimTransientReplacer::operator=(ZrDimTransientReplacer&&) noexcept = default;

// The index is the size's place in the manager's array, so the same size finds its picture again
// at each sample. A null dimension takes the picture away but keeps the pair for later.
void ZrDimTransientReplacer::updateDimension(int index, ZrDbDimension* dimension)
{
    const auto place = static_cast<std::size_t>(index);
    if (!GetCurVP() || (!dimension && place >= m_pairs.size()))
        return;
    // Fills up to the index: with two pairs and index 4, three are added, and 2 and 3 stay empty
    // until their sizes come. Pairs are held by pointer, since the replacer is given the
    // drawable's address, which must not change when the vector grows.
    while (m_pairs.size() <= place)
        m_pairs.push_back(std::make_unique<Pair>());
    Pair& pair = *m_pairs[place];
    pair.drawable.setDim(dimension);
    if (dimension)
        pair.replacer.updateEmployee(&pair.drawable);
    else
        pair.replacer.reset();
}

void ZrDimTransientReplacer::reset()
{
    for (const auto& pair : m_pairs) {
        pair->drawable.setDim(nullptr); // it may be gone already
        pair->replacer.reset();
    }
}

// Of the drag engine

static void fitIntoView(ZrDbDimension& dimension, double scale) // which may have changed
{
    dimension.setDimscale(scale);
    keepTextInView(dimension);
}

// Where the user types a size, his digits stand in place of what is measured.
static void makeRoomForTyping(ZrDbDimension& dimension, bool isFocal)
{
    // A single blank replaces the measured text, and an empty text brings it back. Only that blank
    // is undone, so a size that isn't being typed keeps any other text it has.
    constexpr const wchar_t *none = L" ", *measured = L"";
    if (isFocal && documentInput()->sizeIsTyped)
        dimension.setDimensionText(none);
    else if (dimension.dimensionText() == none)
        dimension.setDimensionText(measured);
}

// Brings the pictures of one owner's sizes up to date; sizes of other owners are skipped and keep
// theirs.
void ZrDragger::updateDynamicDimension(ZrDbObjectId entity)
{
    ZrDynamicDimManager* const manager = level().dimensions;
    if (!manager || !manager->isActive())
        return;
    // Must come before the loop, as both the choice of shown sizes and the room for typing compare
    // with the focal index.
    manager->synchFocalIndex();
    const ShownDimensions shown(*manager);
    constexpr double dragged = 0.5;
    // Half the usual dimension scale while dragging.
    const double scale = ZrDynamicDimManager::calcDimScale() * dragged;
    for (int i = 0; i < manager->dimData().length(); ++i) {
        const ZrDbDimData* const data = manager->dimData()[i];
        if (!data || data->owner != entity)
            continue;
        const bool isShown = shown.contains(i);
        if (isShown) {
            // The text is settled before the fitting, which reads and moves the text position.
            makeRoomForTyping(*data->dimension, i == manager->focalIndex());
            fitIntoView(*data->dimension, scale);
        }
        // Hidden sizes are passed on as well, as null, or the picture from an earlier sample would
        // stay.
        level().dimensionGraphics.updateDimension(i, isShown ? data->dimension.get() : nullptr);
    }
}

void ZrDragger::resetDynamicDimensionsGraphics()
{
    level().dimensionGraphics.reset();
}

void ZrDragger::handleMainFrameMoved()
{
    if (!level().dimensions)
        return;
    // The null id matches the sizes that have no owner; those of the dragged objects follow, one
    // object at a time.
    updateDynamicDimension({});
    if (level().set)
        for (const ent_id& each : *level().set)
            updateDynamicDimension(each.entity);
}

ZrDynamicDimManager* ZrDragger::dynDimManager() const
{
    return level().dimensions;
}

void ZrDragger::setDynDimManager(ZrDynamicDimManager* manager)
{
    // Pictures are numbered by their place in the old manager's array, which means nothing in
    // another one. Setting the same manager again keeps them.
    if (level().dimensions != manager)
        resetDynamicDimensionsGraphics();
    level().dimensions = manager;
}

void ZrDragger::forget(const ZrDynamicDimManager* manager)
{
    // Drags can be nested and several levels may hold the same manager, so every level is searched
    // and not just the innermost.
    for (Level& each : m->levels)
        if (each.dimensions == manager) {
            each.dimensionGraphics.reset();
            each.dimensions = nullptr;
        }
}
