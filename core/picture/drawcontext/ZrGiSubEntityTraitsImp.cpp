/*
 * Gathers the attributes that are set for an object and works out the look they come to, with
 * references to layer and block followed. Setters store the values as given and mark the look as
 * stale or changed; resolve() finds the layer first, derives the rest from it and raises the
 * revision by which remembered looks are known to be old. What is by block comes from the look
 * handed in by setBlockLook. In referenced drawings several setters may store "by layer" instead
 * of the value they get. Overrides of selection markers have a stack of their own.
 */
#include "drawcontext/ZrGiSubEntityTraitsImp.h"

#include <algorithm>

#include "application/current_drawing.h"
#include "base/old_globals.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbHeader.h"
#include "regeneration/fading.h"
#include "regeneration/layer_colours.h"
#include "regeneration/plot_queries.h"
#include "variables/system_variables.h"

// The look of the block stays, as it belongs to what surrounds the object, and so do the saved
// marker overrides, which still wait for their pops.
void ZrGiSubEntityTraitsImp::reinitialize(ZrGiFillType fillType)
{
    m_values = {};
    m_values.fillType = fillType;
    m_override = {};
    // XREFOVERRIDE is read again when a setter next needs it, so a change of the variable counts
    // from the next object on.
    m_referencesFollowLayers.reset();
    m_isStale = true;
    m_changes = kLookChanged; // the display still has that of the object before
}

void ZrGiSubEntityTraitsImp::setValues(const Values& values)
{
    m_values = values;
    change(kLookChanged | kLayerChanged);
}

void ZrGiSubEntityTraitsImp::setBlockLook(const OutputLook& look, bool isInBlock)
{
    m_blockLook = look;
    m_isInBlock = isInBlock;
    m_isStale = true;
}

// What the values come to

void ZrGiSubEntityTraitsImp::resolve() const
{
    const ZrLayerCache& layers = layerCache();
    // Index 0 is layer 0: in a block on layer 4 an object with index 0 gets 4, while one with
    // index 7 keeps 7.
    const int own = layers.indexOf(m_values.layer);
    const int layer = own ? own : m_blockLook.layer; // things on layer 0 lie where their block lies
    m_look.layer = layer;
    // False if neither the object nor its block was given a layer. Transparency by layer has
    // nothing to follow then and comes out opaque.
    m_look.isOnLayer = !m_values.layer.isNull() || m_blockLook.isOnLayer;
    m_isStale = false;
    ++m_revision;
    // The layer and isOnLayer have to be in m_look before this point: the colour, the line of the
    // block, the transparency and the givers read them from there.
    m_look.colour = resolvedColour();
    m_look.line = resolvedLine(layers[layer]);
    m_look.pointSize = m_values.pointSize;
    m_look.linetype = resolvedLinetype(layers[layer]);
    m_look.transparency = resolvedTransparency(layers[layer]);
    m_look.material = m_values.material;
    m_look.plotStyle = resolvedPlotStyle(layers[layer]);
    m_look.from = givers(layer);
}

// Tells for each attribute which layer it was taken from, or noLayer if the object has a value of
// its own. By block hands on the giver of the block, so nested blocks lead back to the layer at
// the root: by block inside a block that is by layer on layer 3 gives 3, wherever the object
// itself lies.
OutputLook::Givers ZrGiSubEntityTraitsImp::givers(int layer) const
{
    const OutputLook::Givers block = m_isInBlock ? m_blockLook.from : OutputLook::Givers();
    const auto giver = [&](bool isByLayer, bool isByBlock, int ofBlock) {
        return isByLayer ? layer : isByBlock ? ofBlock : OutputLook::noLayer;
    };
    const ZrDbObjectId linetype = lineTypeId();
    // A hairline has its weight from nobody, in keeping with resolvedLine, where that flag
    // outranks the line weight.
    const bool hasWeight = !(m_values.drawFlags & ZrGiDrawFlag::Hairline);
    return {.colour = giver(m_values.color.isByLayer(), m_values.color.isByBlock(), block.colour),
            .weight = giver(hasWeight && m_values.lineWeight == ZrDb::kWidthByLayer,
                            hasWeight && m_values.lineWeight == ZrDb::kWidthByBlock, block.weight),
            .linetype = giver(curDwg && linetype == curDwg->byLayerLinetype(),
                              curDwg && linetype == curDwg->byBlockLinetype(), block.linetype),
            .transparency = giver(m_values.transparency.isByLayer() && m_look.isOnLayer,
                                  m_values.transparency.isByBlock(), block.transparency),
            .plotStyle = giver(m_values.plotStyleType == ZrDb::kPlotStyleByLayer,
                               m_values.plotStyleType == ZrDb::kPlotStyleByBlock, block.plotStyle)};
}

ComplexColor ZrGiSubEntityTraitsImp::resolvedColour() const
{
    const ZrCmEntityColor color = m_values.color;
    switch (color.colorMethod()) {
    case ZrCm::kByBlock: return m_isInBlock ? m_blockLook.colour : ComplexColor::index(ZrCm::indexForeground);
    case ZrCm::kTrueColor: return ComplexColor(color.getRGBM());
    case ZrCm::kForeground: return ComplexColor::index(ZrCm::indexForeground);
    case ZrCm::kByIndex:
    case ZrCm::kByPen: return ComplexColor(color.getRGBM());
    // By layer stays a reference to the layer's index; effectiveColor follows it when a definite
    // colour is needed.
    default: return ComplexColor::layer(static_cast<std::uint32_t>(m_look.layer));
    }
}

// The display looks weights "by layer" up on the layer where a line lies, which needn't be that of its block.
VrelLineAttributes ZrGiSubEntityTraitsImp::lineOfBlock() const
{
    // If the block has its weight from layer 2, a line on layer 2 keeps the flag. One on layer 6
    // loses it, but the weight index of layer 2 remains in the low bits, so the width stays that
    // of the block.
    const std::uint32_t line = m_blockLook.line.word;
    return m_blockLook.from.weight == m_look.layer ? line : line & ~VrelLineAttributes::weightByLayer;
}

VrelLineAttributes ZrGiSubEntityTraitsImp::resolvedLine(const LayerLook& layer) const
{
    constexpr int patternShift = 10;
    const std::uint32_t ways =
        (m_values.neverMerges || m_values.drawFlags & ZrGiDrawFlag::BehindOthers
             ? VrelLineAttributes::neverMerges
             : 0) |
        (m_values.drawFlags & ZrGiDrawFlag::NeverPicked ? VrelLineAttributes::neverPicked : 0);
    const auto pattern = static_cast<std::uint32_t>(m_values.pattern) << patternShift | ways;
    // Has to come before the switch, as the flag wins over whatever line weight is set.
    if (m_values.drawFlags & ZrGiDrawFlag::Hairline)
        return pattern | VrelLineAttributes::hairline;
    switch (m_values.lineWeight) {
    // The low bits hold a width in pixels here instead of a weight index, and the pointSize flag
    // tells the two apart.
    case ZrDb::kWidthInPixels:
        return pattern | static_cast<unsigned>(m_values.pixelWidth) | VrelLineAttributes::pointSize;
    case ZrDb::kWidthByBlock: return m_isInBlock ? lineOfBlock().word | ways : pattern;
    case ZrDb::kWidthByLayer: return pattern | layer.weightIndex | VrelLineAttributes::weightByLayer;
    default: return pattern | ZrGiLineAttrUtils::zrgiLineWeightToIndex(m_values.lineWeight);
    }
}

ZrDbStub* ZrGiSubEntityTraitsImp::resolvedLinetype(const LayerLook& layer) const
{
    const ZrDbObjectId linetype = m_values.linetype;
    // Null changes its meaning in this method. Among the values it stands for by layer; in the
    // result it stands for a continuous line, which is why the continuous linetype, and by block
    // outside of a block, come out as null.
    if (linetype.isNull() || !curDwg || linetype == curDwg->byLayerLinetype())
        return layer.linetype;
    if (linetype == curDwg->byBlockLinetype())
        return m_isInBlock ? m_blockLook.linetype : nullptr;
    return linetype == curDwg->continuousLinetype() ? nullptr : static_cast<ZrDbStub*>(linetype);
}

static VrelTransparency byAlpha(const ZrCmTransparency& own)
{
    // Opaque gets a single form, the default value, so that orOpaque can recognise it by
    // comparing.
    return own.isOpaque() ? VrelTransparency() : VrelTransparency(own.word());
}

VrelTransparency ZrGiSubEntityTraitsImp::resolvedTransparency(const LayerLook& layer) const
{
    const ZrCmTransparency own = m_values.transparency;
    if (own.isByLayer() && !m_look.isOnLayer)
        return {};
    const VrelTransparency found = own.isByBlock()   ? m_blockLook.transparency
                                   : own.isByLayer() ? layer.transparency
                                                     : byAlpha(own);
    return orOpaque(found);
}

VrelTransparency ZrGiSubEntityTraitsImp::asShown(const ZrCmTransparency& own) const
{
    return orOpaque(byAlpha(own));
}

VrelTransparency ZrGiSubEntityTraitsImp::orOpaque(VrelTransparency wanted) const
{
    constexpr VrelTransparency opaque;
    return wanted == opaque || showsTransparency() ? wanted : opaque; // hardly anything has to ask
}

bool ZrGiSubEntityTraitsImp::showsTransparency() const
{
    // Geometry of a selection and objects with the flag are transparent whatever the settings say.
    // For the rest the plot settings decide in a plot or its preview, and TRANSPARENCYDISPLAY on
    // the screen.
    if (m_values.selectionGeom || (m_values.drawFlags & ZrGiDrawFlag::AlwaysTransparent))
        return true;
    return inPlot() || inPlotPreview() ? plotsTransparency() : getSysVarInt(L"TRANSPARENCYDISPLAY") != 0;
}

// Drawings have entries that stand for these two.
ZrDbObjectId ZrGiSubEntityTraitsImp::effectiveMaterial() const
{
    // resolve() passes the material on as it was set; by layer and by block are followed only
    // here. Without a drawing or its dictionary no name is found, and only null counts as by
    // layer.
    const ZrDbObjectId own = m_values.material;
    const auto isNamed = [&](const wchar_t* name) {
        const ZrDbObjectPointer<ZrDbDictionary> materials(curDwg ? curDwg->materialDictionaryId()
                                                                 : ZrDbObjectId());
        ZrDbObjectId id;
        return materials && materials->getAt(name, id) == Zorv::eOk && id == own;
    };
    if (own.isNull() || isNamed(L"ByLayer"))
        return layerCache()[look().layer].material;
    return isNamed(L"ByBlock") ? m_blockLook.material : own;
}

// Drawings that take plot styles from colours have none by name.
ZrDbObjectId ZrGiSubEntityTraitsImp::resolvedPlotStyle(const LayerLook& layer) const
{
    ZrDbObjectId style = m_values.plotStyle;
    if (m_values.plotStyleType == ZrDb::kPlotStyleByLayer)
        style = layer.plotStyle;
    else if (m_values.plotStyleType == ZrDb::kPlotStyleByBlock)
        style = m_blockLook.plotStyle;
    const bool isFromColour = !style.isNull() && activeHeader() && activeHeader()->plotStyleMode();
    return isFromColour ? ZrDbObjectId() : style;
}

// Setting

// XREFOVERRIDE: what referenced drawings have of their own doesn't count.
bool ZrGiSubEntityTraitsImp::looksAsItsLayer() const
{
    // The setters of colour, linetype, line weight, transparency and plot style ask this and store
    // the by-layer value if it is true. What they replace is lost, so KeepsOwnLook has to be among
    // the draw flags before they are called. The variable is read at most once between two calls
    // of reinitialize.
    if (!InReferencedDrawing::isActive() || m_values.drawFlags & ZrGiDrawFlag::KeepsOwnLook)
        return false;
    if (!m_referencesFollowLayers)
        m_referencesFollowLayers = getSysVarInt(L"XREFOVERRIDE") != 0;
    return *m_referencesFollowLayers;
}

void ZrGiSubEntityTraitsImp::setColor(unsigned short index)
{
    setTrueColor(ZrCmEntityColor::fromIndex(static_cast<short>(index)));
}

void ZrGiSubEntityTraitsImp::setTrueColor(const ZrCmEntityColor& color)
{
    m_values.color = color.isNone() || looksAsItsLayer() ? ZrCmEntityColor(ZrCm::kByLayer) : color;
    change(kLookChanged);
}

// Records of referenced drawings have others that stand for them here.
void ZrGiSubEntityTraitsImp::setLayer(ZrDbObjectId layer)
{
    layer.convertToRedirectedId();
    m_values.layer = layer;
    change(kLayerChanged);
}

void ZrGiSubEntityTraitsImp::setLineType(ZrDbObjectId linetype)
{
    // Null is no way to ask for by layer here: it leaves the linetype set before. By layer is
    // asked for with the drawing's own record for it.
    if (linetype.isNull())
        return;
    linetype.convertToRedirectedId();
    m_values.linetype = looksAsItsLayer() ? ZrDbObjectId() : linetype;
    m_isStale = true;
}

void ZrGiSubEntityTraitsImp::setSelectionMarker(long long marker)
{
    m_values.marker = resolveSelectionMarkerOverride(marker);
    m_changes |= kMarkerChanged;
}

// Takes the marker as it is, past any override, and notes a change only if it differs, so a row of
// strokes with one marker doesn't announce it again and again.
void ZrGiSubEntityTraitsImp::setMarkerForPrimitive(long long marker)
{
    if (m_values.marker != marker)
        m_changes |= kMarkerChanged;
    m_values.marker = marker;
}

void ZrGiSubEntityTraitsImp::setLineWeight(ZrDb::LineWeight weight)
{
    m_values.lineWeight = looksAsItsLayer() ? ZrDb::kWidthByLayer : weight;
    m_isStale = true;
}

void ZrGiSubEntityTraitsImp::setLineWeight(ZrDb::LineWeight weight, char pixels)
{
    // A width of 40 becomes 31. In the line word it then fits below the pattern, which starts at
    // bit 10. It counts only together with kWidthInPixels.
    constexpr int widest = 31;
    m_values.pixelWidth = std::clamp<int>(pixels, 0, widest);
    setLineWeight(weight);
}

void ZrGiSubEntityTraitsImp::setNeverMerges()
{
    m_values.neverMerges = true;
    m_isStale = true;
}

void ZrGiSubEntityTraitsImp::setTransparency(const ZrCmTransparency& transparency)
{
    m_values.transparency = looksAsItsLayer() ? ZrCmTransparency() : transparency;
    m_isStale = true;
}

void ZrGiSubEntityTraitsImp::setPlotStyleName(ZrDb::PlotStyleNameType type, const ZrDbObjectId& id)
{
    // The type is replaced before the id is looked at, so an id that came with it is dropped as
    // well: only kPlotStyleById keeps one.
    if (looksAsItsLayer())
        type = ZrDb::kPlotStyleByLayer;
    m_values.plotStyleType = type;
    m_values.plotStyle = type == ZrDb::kPlotStyleById ? id : ZrDbObjectId();
    m_isStale = true;
}

void ZrGiSubEntityTraitsImp::setMaterial(ZrDbObjectId material)
{
    m_values.material = material;
    m_isStale = true;
}

unsigned ZrGiSubEntityTraitsImp::setDrawFlags(unsigned flags)
{
    m_values.drawFlags = flags;
    m_isStale = true;
    return 0;
}

Zorv::ErrorStatus ZrGiSubEntityTraitsImp::setSelectionFlags(unsigned flags)
{
    // Any bit besides kNotSelectable is refused before something is stored, so the former flags
    // stay in force.
    if (flags & ~unsigned{kNotSelectable})
        return Zorv::eBadArgument;
    m_values.selectionFlags = flags;
    return Zorv::eOk;
}

void ZrGiSubEntityTraitsImp::setLinePattern(int pattern)
{
    // 17 to 31 turn into 0, while 16 and 32 pass. Patterns have to lie within 0 to 63, as they
    // have six bits in the line word.
    constexpr int firstUnused = 17, lastUnused = 31;
    m_values.pattern = pattern >= firstUnused && pattern <= lastUnused ? 0 : pattern;
    m_isStale = true;
}

void ZrGiSubEntityTraitsImp::setHighlightProperty(int pointSize)
{
    m_values.pointSize = pointSize;
    m_isStale = true;
}

ZrDbObjectId ZrGiSubEntityTraitsImp::lineTypeId() const
{
    // Turns the null that stands for by layer into the drawing's record for it, so that givers()
    // has a single id to compare with. Without a drawing null remains.
    return m_values.linetype.isNull() && curDwg ? curDwg->byLayerLinetype() : m_values.linetype;
}

ZrDb::PlotStyleNameType ZrGiSubEntityTraitsImp::getPlotStyleNameId(ZrDbObjectId& id) const
{
    // For by block the id is the style of the block, while the type that is returned still says by
    // block.
    id = m_values.plotStyleType == ZrDb::kPlotStyleByBlock ? m_blockLook.plotStyle : m_values.plotStyle;
    return m_values.plotStyleType;
}

// Markers

void ZrGiSubEntityTraitsImp::pushMarkerOverride(bool active, long long marker)
{
    // Pushes and pops are both skipped during dragging. They match only if dragging neither begins
    // nor ends between a push and its pop.
    if (dragging)
        return;
    m_savedOverrides.push_back(m_override);
    m_override = {active, marker};
}

void ZrGiSubEntityTraitsImp::popMarkerOverride()
{
    if (dragging)
        return;
    // A pop without a push ends the override in force instead of failing.
    if (m_savedOverrides.empty()) {
        clearMarkerOverride();
        return;
    }
    m_override = m_savedOverrides.back();
    m_savedOverrides.pop_back();
}

// Drops the saved overrides too, so pops that are still to come find an empty stack and end up
// here again.
void ZrGiSubEntityTraitsImp::clearMarkerOverride()
{
    m_savedOverrides.clear();
    m_override = {};
}
