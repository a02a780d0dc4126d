/*
 * Passes the look of an object through a row of style engines, each starting from what those
 * before it left. A notifier installs such a row in a context for as long as it lives. The context
 * lays what the engines answer over the look that its traits have resolved and remembers the
 * result by viewport number, until the traits or the stylizer change. Linetype scales for the
 * viewports go to the display.
 */
#include "drawcontext/ZrGiStylizer.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbSpace.h"
#include "database/ZrDbViewport.h"
#include "display/ZrDisplay.h"
#include "drawcontext/private/context_state.h"
#include "regeneration/layer_colours.h"
#include "viewports/generation_list.h"
#include "viewports/viewport_list.h"
#include "viewports/ZrViewport.h"

bool ZrGiStylizer::pushEngine(ZrGiStyleEngine* engine)
{
    if (!engine)
        return false;
    popEngine(engine);
    m_engines.push_back(engine);
    return true;
}

bool ZrGiStylizer::popEngine(ZrGiStyleEngine* engine)
{
    return std::erase(m_engines, engine) > 0;
}

void ZrGiStylizer::reset()
{
    m_engines.clear();
    m_context = nullptr;
}

bool ZrGiStylizer::activate(ZrGiContextImp* context)
{
    m_context = context;
    return context &&
           std::ranges::all_of(m_engines, [&](ZrGiStyleEngine* each) { return each->activate(context); });
}

Zorv::ErrorStatus ZrGiStylizer::setupStylesForEntity(int viewport, ZrGiStyleAttributes& attributes,
                                                     const ZrGiDrawableTraits& traits,
                                                     const ZrDbObjectId& layer) const
{
    // The copy goes from engine to engine and is handed back only at the end: when the second of
    // three fails, the changes of the first are dropped and the third isn't asked.
    ZrGiStyleAttributes changed = attributes;
    for (ZrGiStyleEngine* const each : m_engines) {
        const auto status = each->setupStylesForEntity(viewport, changed, traits, layer);
        if (status != Zorv::eOk && status != Zorv::eNotApplicable) // the others still have their say
            return status;
    }
    attributes = changed;
    return Zorv::eOk;
}

Zorv::ErrorStatus ZrGiStylizer::updateViewportStyles(const wchar_t* name) const
{
    if (!m_context)
        return Zorv::eNull;
    ZrArray<int> numbers;
    ZrArray<ZrDbObjectId> ids;
    // With TILEMODE off the viewports are objects of a layout, so their ids go along in the same
    // order as the numbers. Otherwise the list of ids stays empty.
    const bool isLayout = activeHeader() && !activeHeader()->tilemode();
    for (const ZrViewport* each = windlist; each; each = each->next()) {
        numbers.append(each->windowNumber());
        if (isLayout)
            ids.append(each->vportEntityId());
    }
    for (ZrGiStyleEngine* const each : m_engines)
        if (const auto status = each->updateViewportStyles(numbers, ids, name); status != Zorv::eOk)
            return status;
    return Zorv::eOk;
}

float ZrGiStylizer::getLinetypeScaleForViewport(int viewport) const
{
    return m_engines.empty() ? 1 : m_engines.back()->getLinetypeScaleForViewport(viewport);
}

// Members are initialised in the order of their declaration: m_stylizer has to hold the engines,
// and m_before its null, before m_isInstalled calls installStyleEngine, which writes to m_before.
ZrGiSEngineStackNotifier::ZrGiSEngineStackNotifier(ZrGiContextImp& context,
                                                   std::unique_ptr<ZrGiStylizer> stylizer)
    : m_context(context), m_stylizer(std::move(stylizer)),
      m_isInstalled(context.installStyleEngine(m_stylizer.get(), &m_before))
{
}

ZrGiSEngineStackNotifier::~ZrGiSEngineStackNotifier()
{
    // The own stylizer still exists here, as members go after this body. Nested notifiers have to
    // end innermost first, because each puts back the pointer that it found.
    if (m_isInstalled)
        m_context.installStyleEngine(m_before);
}

// In the context

bool ZrGiContextImp::installStyleEngine(ZrGiStylizer* stylizer, ZrGiStylizer** previous)
{
    if (stylizer && !stylizer->activate(this))
        return false;
    if (previous)
        *previous = m->stylizer;
    m->stylizer = stylizer;
    // Looks of the former engines are worthless now, and a change of stylizer doesn't raise the
    // revision of the traits that would otherwise clear them.
    m->styledLooks.clear();
    return true;
}

bool ZrGiContextImp::useStyles() const
{
    return m->stylizer && !m->stylizer->isEmpty();
}

void ZrGiContextImp::updateViewportStyles()
{
    if (useStyles())
        m->stylizer->updateViewportStyles();
    ZrDisplay* const display = ZrDisplay::curDisplay();
    if (!display)
        return;
    // Without styles the scale goes back to 1, so nothing of an earlier stylizer lingers in the
    // display.
    for (const ZrViewport* const each : generationList())
        display->SetNonISOLinetypeScale(
            each->index(), useStyles() ? m->stylizer->getLinetypeScaleForViewport(each->windowNumber()) : 1);
}

ZrDbStub* ZrGiContextImp::linetypeInUse() const
{
    // A linetype of the object itself settles the question without the engines. Only for a
    // continuous one are the viewports searched, up to the first where a style gives it a
    // linetype.
    if (ZrDbStub* const linetype = m->traits.look().linetype; linetype || !useStyles())
        return linetype;
    for (const ZrViewport* const each : generationList())
        if (ZrDbStub* const linetype = activeAttributesFromStyleCache(*each).linetype)
            return linetype;
    return nullptr;
}

ZrCmEntityColor ZrGiContextImp::effectiveColor() const
{
    const OutputLook& look = m->traits.look();
    // Parts of a symbol may have the color of its layer, not of their own.
    const int layer = look.from.colour == OutputLook::noLayer ? look.layer : look.from.colour;
    // The colour is read from the layer that gave it: for a part on layer 5 whose block took its
    // colour from layer 3, that is layer 3.
    const ComplexColor colour =
        look.colour.method() == ComplexColor::ByLayer ? layerCache()[layer].colour : look.colour;
    ZrCmEntityColor plain;
    plain.setRGBM(colour.word);
    return colour.method() == ComplexColor::Foreground ? ZrCmEntityColor::fromIndex(ZrCm::indexForeground)
                                                       : plain;
}

namespace
{
// The word holds the weight in bits 0 to 7, the join in 8 and 9, the pattern in 10 to 15, the end
// in 16 and 17 and the fill in 18 to 22. Join, end and fill come from the style in any case;
// weight index 0 and ownPattern keep what the object has. Pattern 5 over pattern 2 clears bits 10
// to 15 and sets 5 << 10, which is 5120.
VrelLineAttributes styledLine(VrelLineAttributes own, const ZrGiStyleAttributes& style)
{
    constexpr std::uint32_t weightBits = 0xFF, patternBits = 63u << 10,
                            styleBits = 3u << 8 | 3u << 16 | 31u << 18;
    std::uint32_t word = own.word & ~styleBits;
    if (const unsigned weight = ZrGiLineAttrUtils::zrgiLineWeightToIndex(style.lineWeight))
        word = (word & ~weightBits) | weight;
    if (style.linePattern != ZrGiStyleAttributes::ownPattern)
        word = (word & ~patternBits) | static_cast<std::uint32_t>(style.linePattern & 63) << 10;
    return word | static_cast<std::uint32_t>((style.joinStyle & 3) << 8 | (style.endStyle & 3) << 16 |
                                             (style.fillStyle & 31) << 18);
}
} // namespace

// Worked out once for an object and a viewport, as long as nothing about the object changes.
const OutputLook& ZrGiContextImp::activeAttributesFromStyleCache(const ZrViewport& viewport) const
{
    // Needs an installed stylizer; linetypeInUse asks useStyles first for that reason.
    const OutputLook& own = m->traits.look();
    const int number = viewport.windowNumber();
    // Each time the traits are resolved anew their revision rises, which makes the looks for every
    // viewport obsolete at once.
    if (m->styledRevision != m->traits.revision())
        m->styledLooks.clear();
    m->styledRevision = m->traits.revision();
    if (const auto found = m->styledLooks.find(number); found != m->styledLooks.end())
        return found->second;
    ZrGiStyleAttributes style;
    const ZrCmEntityColor colour = style.color = effectiveColor();
    style.linetype = own.linetype;
    style.plotStyle = own.plotStyle;
    // The entry starts as the object's own look. If an engine fails it stays so, and the engines
    // aren't asked again for this viewport until the looks are cleared.
    OutputLook& look = m->styledLooks[number] = own;
    if (m->stylizer->setupStylesForEntity(number, style, m->traits, layerCache()[own.layer].layer) !=
        Zorv::eOk)
        return look;
    if (style.color != colour) // else it goes on following its layer
        look.colour = ComplexColor(style.color.getRGBM());
    look.line = styledLine(own.line, style);
    look.linetype = style.linetype;
    if (style.linePattern != ZrGiStyleAttributes::ownPattern ||
        style.linetype == curDwg->continuousLinetype())
        look.linetype = nullptr; // one pattern on top of another would show neither
    look.plotStyle = style.plotStyle;
    // Only an alpha value replaces the transparency; by layer or by block leaves what the traits
    // have resolved.
    if (style.transparency.isByAlpha())
        look.transparency = m->traits.asShown(style.transparency);
    return look;
}
