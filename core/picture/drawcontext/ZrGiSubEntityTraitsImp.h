// How the object that is being drawn looks: what it sets, and what comes of that after its layer and the
// block around it have had their say.
#pragma once

#include <optional>
#include <utility>
#include <vector>

#include "gi/ZrGiSubEntityTraits.h"
#include "graphics/words.h"
#include "runtime/forward.h"

struct LayerLook;

// What a display needs to know: nothing is "by block" here, and only the colour may be "by layer". No display
// shows materials; they are as the object has them.
struct OutputLook {
    // The layers that gave the properties their values; noLayer: the object did. Viewports may see these
    // layers otherwise.
    static constexpr int noLayer = -1;
    struct Givers {
        int colour = noLayer, weight = noLayer, linetype = noLayer, transparency = noLayer,
            plotStyle = noLayer;
        bool operator==(const Givers&) const = default;
    };

    int layer = 0;
    bool isOnLayer = false; // the crosshair, marks and their like aren't: they don't fade with layer 0
    ComplexColor colour = ComplexColor::index(ZrCm::indexForeground);
    VrelLineAttributes line;
    int pointSize = 0;            // of single points, when they are larger than a pixel
    ZrDbStub* linetype = nullptr; // null: continuous
    VrelTransparency transparency;
    ZrDbObjectId material;
    ZrDbObjectId plotStyle;
    Givers from;

    bool operator==(const OutputLook&) const = default;
};

class ZrGiSubEntityTraitsImp : public ZrGiDrawableTraits
{
public:
    // All that an object can set; copied to be put back.
    struct Values {
        ZrCmEntityColor color{ZrCm::kByLayer};
        ZrDbObjectId layer;
        ZrDbObjectId linetype; // null: by layer
        double linetypeScale = 1;
        ZrDb::LineWeight lineWeight = ZrDb::kWidthByLayer;
        ZrCmTransparency transparency;
        double thickness = 0;
        ZrGiFillType fillType = kNotFilled;
        long long marker = 0;
        unsigned drawFlags = 0;
        int pattern = 0; // 0: solid
        int pointSize = 0;
        int pixelWidth = 0; // of lines, in place of their weight
        bool selectionGeom = false;
        unsigned selectionFlags = 0;
        bool neverMerges = false; // with what it crosses on paper; so does all that is inside it
        ZrDb::PlotStyleNameType plotStyleType = ZrDb::kPlotStyleByLayer;
        ZrDbObjectId plotStyle;
        ZrDbObjectId material;
        ZrDbObjectId visualStyle;
        const ZrGiMapper* mapper = nullptr;
        const ZrGiFill* fill = nullptr;
    };

    void reinitialize(ZrGiFillType fillType);
    const Values& values() const { return m_values; }
    void setValues(const Values& values);

    // What the values come to now.
    const OutputLook& look() const
    {
        if (m_isStale)
            resolve();
        return m_look;
    }
    // The look that "by block" refers to. At the top: none, and things get what is usual.
    const OutputLook& blockLook() const { return m_blockLook; }
    void setBlockLook(const OutputLook& look, bool isInBlock);
    bool isInBlock() const { return m_isInBlock; }
    unsigned revision() const { return m_revision; } // of the look
    ZrDbObjectId effectiveMaterial() const;          // of a reference, for what is inside it
    bool showsTransparency() const;
    // Opaque where none is shown; the user hears of it when that is on paper.
    VrelTransparency asShown(const ZrCmTransparency& own) const;

    // What has changed since the display was told: layer, colour, marker.
    enum Change : unsigned { kLookChanged = 1, kLayerChanged = 2, kMarkerChanged = 4, kFillChanged = 8 };
    unsigned takeChanges() { return std::exchange(m_changes, 0); }
    void takeLookChanges() { m_changes &= kMarkerChanged; } // a marker holds inside the next drawable, too
    bool hasChanges() const { return m_changes; }
    void setMarkerForPrimitive(long long marker);
    long long resolveSelectionMarkerOverride(long long marker) const
    {
        return m_override.isActive ? m_override.marker : marker;
    }

    void setColor(unsigned short index) override;
    void setTrueColor(const ZrCmEntityColor& color) override;
    void setLayer(ZrDbObjectId layer) override;
    void setLineType(ZrDbObjectId linetype) override;
    void setSelectionMarker(long long marker) override;
    void setFillType(ZrGiFillType type) override
    {
        m_isStale |= type != m_values.fillType; // plot styles tell areas from lines
        m_values.fillType = type;
    }
    void setLineWeight(ZrDb::LineWeight weight) override;
    void setLineWeight(ZrDb::LineWeight weight, char pixels) override;
    void setLineTypeScale(double scale) override { m_values.linetypeScale = scale; }
    void setThickness(double thickness) override { m_values.thickness = thickness; }
    void setVisualStyle(ZrDbObjectId style) override { m_values.visualStyle = style; }
    void setPlotStyleName(ZrDb::PlotStyleNameType type, const ZrDbObjectId& id) override;
    void setMaterial(ZrDbObjectId material) override;
    void setMapper(const ZrGiMapper* mapper) override { m_values.mapper = mapper; }
    unsigned setDrawFlags(unsigned flags) override;
    void setSelectionGeom(bool on) override
    {
        m_values.selectionGeom = on;
        m_isStale = true;
    }
    void setTransparency(const ZrCmTransparency& transparency) override;
    void setFill(const ZrGiFill* fill) override
    {
        m_values.fill = fill;
        m_changes |= kFillChanged;
    }
    Zorv::ErrorStatus setSelectionFlags(unsigned flags) override;
    unsigned selectionFlags() const override { return m_values.selectionFlags; }
    void setLinePattern(int pattern) override; // 17 to 31: solid
    int linePattern() const override { return m_values.pattern; }
    void setNeverMerges();
    void setHighlightProperty(int pointSize);

    unsigned short color() const override { return static_cast<unsigned short>(m_values.color.colorIndex()); }
    ZrCmEntityColor trueColor() const override { return m_values.color; }
    ZrDbObjectId layerId() const override { return m_values.layer; }
    ZrDbObjectId lineTypeId() const override;
    ZrGiFillType fillType() const override { return m_values.fillType; }
    ZrDb::LineWeight lineWeight() const override { return m_values.lineWeight; }
    double lineTypeScale() const override { return m_values.linetypeScale; }
    double thickness() const override { return m_values.thickness; }
    ZrDbObjectId visualStyle() const override { return m_values.visualStyle; }
    ZrDb::PlotStyleNameType getPlotStyleNameId(ZrDbObjectId& id) const override;
    ZrDbObjectId materialId() const override { return m_values.material; }
    const ZrGiMapper* mapper() const override { return m_values.mapper; }
    unsigned drawFlags() const override { return m_values.drawFlags; }
    bool selectionGeom() const override { return m_values.selectionGeom; }
    ZrCmTransparency transparency() const override { return m_values.transparency; }
    const ZrGiFill* fill() const override { return m_values.fill; }

    // Not while something is dragged.
    void pushMarkerOverride(bool active, long long marker) override;
    void popMarkerOverride() override;
    void clearMarkerOverride() override;

private:
    struct MarkerOverride {
        bool isActive = false;
        long long marker = 0;
    };

    void change(unsigned what)
    {
        m_isStale = true;
        m_changes |= what;
    }
    bool looksAsItsLayer() const;
    void resolve() const;
    ComplexColor resolvedColour() const;
    VrelLineAttributes lineOfBlock() const;
    VrelLineAttributes resolvedLine(const LayerLook& layer) const;
    ZrDbStub* resolvedLinetype(const LayerLook& layer) const;
    VrelTransparency resolvedTransparency(const LayerLook& layer) const;
    VrelTransparency orOpaque(VrelTransparency wanted) const;
    ZrDbObjectId resolvedPlotStyle(const LayerLook& layer) const;
    OutputLook::Givers givers(int layer) const;

    Values m_values;
    mutable OutputLook m_look;
    mutable bool m_isStale = true;
    mutable unsigned m_revision = 0;
    OutputLook m_blockLook;
    bool m_isInBlock = false;
    mutable std::optional<bool> m_referencesFollowLayers; // none: nobody has asked yet for this object
    unsigned m_changes = 0;
    MarkerOverride m_override;
    std::vector<MarkerOverride> m_savedOverrides;
};
