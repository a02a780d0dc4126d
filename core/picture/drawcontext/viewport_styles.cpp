/*
 * Gives objects the look that their layers have in single viewports. The provider decides whether
 * this happens at all, following VPLAYEROVERRIDESMODE; its engine first collects the viewports
 * with overrides in updateViewportStyles and then replaces attributes object by object in
 * setupStylesForEntity. LayersInViewport runs an engine of its own for one viewport and yields
 * just colour and transparency. What the layers say comes from the layer cache, except for the
 * variable VPLAYEROVERRIDES, which reads the layer table.
 */
#include "drawcontext/viewport_styles.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "database/symbol_tables.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHeader.h"
#include "drawcontext/ZrGiContextImp.h"
#include "drawcontext/ZrGiSubEntityTraitsImp.h"
#include "regeneration/fading.h"
#include "regeneration/layer_colours.h"
#include "regeneration/plot_queries.h"
#include "regeneration/private/output_state.h"
#include "regeneration/regenerate.h"
#include "variables/asymb.h"
#include "variables/system_variables.h"
#include "viewports/layout_viewports.h"
#include "viewports/ZrViewport.h"

namespace
{
// One override on a layer that isn't frozen is enough; those of frozen layers don't count.
bool isOverriddenIn(ZrDbObjectId viewport)
{
    const ZrLayerCache& layers = layerCache();
    const auto isViewport = [=](const ZrDbLayerOverride& each) { return each.viewport == viewport; };
    for (int i = 0; i < layers.count(); ++i)
        if (!layers[i].isFrozen && std::ranges::any_of(layers[i].overrides, isViewport))
            return true;
    return false;
}

// Without a value: the layer looks there as everywhere.
template <class T>
std::optional<T> valueIn(ZrDbObjectId viewport, int layer, std::optional<T> ZrDbLayerOverride::*property)
{
    // The first entry for the viewport decides, even if it lacks this property: the answer is then
    // empty.
    for (const ZrDbLayerOverride& each : layerCache()[layer].overrides)
        if (each.viewport == viewport)
            return each.*property;
    return {};
}

// The default weight is only a placeholder, so LWDEFAULT is put in its place. Other weights pass
// unchanged.
ZrDb::LineWeight shown(ZrDb::LineWeight weight)
{
    return weight == ZrDb::kDefaultWidth ? static_cast<ZrDb::LineWeight>(getSysVarInt(L"LWDEFAULT")) : weight;
}
} // namespace

bool ZrVpStyleEngine::activate(ZrGiContext* context)
{
    // The list is empty after this, so updateViewportStyles has to follow before any entity gets a
    // style.
    m_viewports.clear();
    return context;
}

Zorv::ErrorStatus ZrVpStyleEngine::updateViewportStyles(const ZrArray<int>& numbers,
                                                        const ZrArray<ZrDbObjectId>& ids, const wchar_t*)
{
    // Numbers and ids run in parallel, the number at i belonging to the id at i. Viewports without
    // overrides are left out: of 2, 3 and 4 only 3 stays if it alone has some, and entities in the
    // others are then passed over quickly.
    m_viewports.clear();
    for (int i = 0; i < ids.length(); ++i)
        if (isOverriddenIn(ids[i]))
            m_viewports.push_back({numbers[i], ids[i]});
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrVpStyleEngine::setupStylesForEntity(int number, ZrGiStyleAttributes& attributes,
                                                        const ZrGiDrawableTraits& traits, const ZrDbObjectId&)
{
    const auto viewport = std::ranges::find(m_viewports, number, &Viewport::number);
    // Not in the list means no overrides, and the attributes stay as the caller filled them.
    if (viewport == m_viewports.end())
        return Zorv::eOk;
    // Each property may have come from a different layer, so each is looked up at its own giver
    // and not at the layer passed in. The traits have to be a ZrGiSubEntityTraitsImp, for the cast
    // doesn't check.
    const OutputLook::Givers& from = static_cast<const ZrGiSubEntityTraitsImp&>(traits).look().from;
    if (const auto colour = valueIn(viewport->id, from.colour, &ZrDbLayerOverride::color))
        attributes.color = colour->entityColor();
    if (const auto linetype = valueIn(viewport->id, from.linetype, &ZrDbLayerOverride::linetype))
        attributes.linetype = *linetype;
    if (const auto weight = valueIn(viewport->id, from.weight, &ZrDbLayerOverride::lineWeight))
        attributes.lineWeight = shown(*weight);
    if (const auto style = valueIn(viewport->id, from.plotStyle, &ZrDbLayerOverride::plotStyle))
        attributes.plotStyle = *style;
    if (const auto transparency = valueIn(viewport->id, from.transparency, &ZrDbLayerOverride::transparency))
        attributes.transparency = *transparency;
    return Zorv::eOk;
}

bool ZrVpStyleProvider::setEnabled(bool on)
{
    m_isEnabled = on;
    ZrGiStyleManager& manager = *ZrGiStyleManager::getInstance();
    return on ? manager.Register(this) : manager.UnRegister(this);
}

bool ZrVpStyleProvider::willParticipate(ZrGiContext*)
{
    // The context isn't used, which is why LayersInViewport can pass null. Without an active
    // drawing or in model space the answer is no.
    return m_isEnabled && activeHeader() && !activeHeader()->tilemode() && layerCache().hasOverrides();
}

ZrVpStyleProvider* getVPStyleProvider()
{
    // One object for the whole program, so that the manager is given the same address to register
    // and to unregister.
    static ZrVpStyleProvider provider;
    return &provider;
}

bool isRecolouredIn(const ZrViewport& viewport, const OutputLook& look)
{
    // The mode isn't asked here: an override counts even while the provider is disabled.
    return valueIn(viewport.vportEntityId(), look.from.colour, &ZrDbLayerOverride::color).has_value();
}

LayersInViewport::LayersInViewport(const ZrViewport& viewport) : m_number(viewport.windowNumber())
{
    // Settled once, at construction. If it is false the engine's list stays empty and inkOf
    // returns the context's own look.
    m_areOthers = getVPStyleProvider()->willParticipate(nullptr) && isOverriddenIn(viewport.vportEntityId());
    if (m_areOthers)
        m_engine.updateViewportStyles({m_number}, {viewport.vportEntityId()}, nullptr);
}

LayersInViewport::Ink LayersInViewport::inkOf(const ZrGiContextImp& context)
{
    const ZrRfSubsData& state = context.output();
    const ZrGiSubEntityTraitsImp& traits = context.traits();
    Ink ink{state.colour, traits.look().transparency};
    if (!m_areOthers)
        return ink;
    ZrGiStyleAttributes here;
    // ByBlock serves as a mark: if it is still there after the engine has run, no override gave a
    // colour and the context's colour stays.
    const ZrCmEntityColor own = here.color = ZrCmEntityColor(ZrCm::kByBlock); // which no layer has
    m_engine.setupStylesForEntity(m_number, here, traits, {});
    if (here.color != own) {
        // This colour comes straight from the layer, so the object's fading has to be applied to
        // it here, except for the plotter.
        ink.colour = ComplexColor(here.color.getRGBM());
        if (!drawsForPlotter)
            fadeLikeObject(state, ink.colour);
    }
    // Only a definite alpha replaces the transparency; if no override set one, that of the traits
    // stays.
    if (here.transparency.isByAlpha())
        ink.transparency = traits.asShown(here.transparency);
    return ink;
}

// The initialiser does the work: it registers the handler while the program loads. The provider is
// switched before the regeneration, which has to see the new state.
[[maybe_unused]] static const bool followsMode = whenVariableChanges(L"VPLAYEROVERRIDESMODE", [] {
    getVPStyleProvider()->setEnabled(getSysVarInt(L"VPLAYEROVERRIDESMODE"));
    noteRegenIsNeeded();
    regenerate(What::AllAsTheyAre);
});

// Whether some layer looks otherwise in the current viewport. Never in model space.
static bool isCurrentViewportOverridden()
{
    const ZrDbObjectId entity = zredGetCurViewportObjectId();
    if (entity.isNull() || !curDwg)
        return false;
    const ZrDbObjectPointer<ZrDbLayerTable> layers(curDwg->tableId(SymbolKind::Layer));
    // If the table can't be opened the loop doesn't start, and a record that can't be opened is
    // passed over.
    for (int i = 0; layers && i < layers->recordCount(); ++i)
        if (const ZrDbObjectPointer<ZrDbLayerTableRecord> layer(layers->idAt(i));
            layer && layer->hasOverrides(entity))
            return true;
    return false;
}

// At the program's start the user's setting counts.
void startViewportStyles()
{
    getVPStyleProvider()->setEnabled(getSysVarInt(L"VPLAYEROVERRIDESMODE"));
}

void stopViewportStyles()
{
    // This also clears m_isEnabled, so willParticipate answers no from now on.
    getVPStyleProvider()->setEnabled(false);
}

namespace
{
bool b_vplayeroverrides(bool, const asymb&, SysvarValue& value)
{
    // Worked out anew at each request, as 1 or 0, so there is no stored value to keep up to date.
    value.number = isCurrentViewportOverridden();
    return true;
}
} // namespace

[[maybe_unused]] static const bool areHandled = handleVariables({{L"VPLAYEROVERRIDES", b_vplayeroverrides}});
