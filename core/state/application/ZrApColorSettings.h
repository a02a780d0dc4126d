// Colours of the interface, by number. 0x00BBGGRR; with 0xC3 as the first byte an index of the drawing's
// colours.
#pragma once

#include <array>

#include "base/forward.h"
#include "base/ZrReactorList.h"
#include "runtime/status.h"

class ZrApColorSettings;

class ZrApColorSettingsReactorData
{
public:
    explicit ZrApColorSettingsReactorData(unsigned property) : m_property(property) {}
    unsigned propertyId() const { return m_property; }

private:
    unsigned m_property;
};

class ZrApColorSettingsReactor
{
public:
    virtual ~ZrApColorSettingsReactor() = default;
    virtual void propertyChanged(ZrApColorSettings* settings, ZrApColorSettingsReactorData* data) = 0;
};

namespace InterfaceColour
{
inline constexpr unsigned ModelBackground = 0;
inline constexpr unsigned LayoutBackground = 1;
inline constexpr unsigned Paper = 2;
inline constexpr unsigned ParallelBackground = 3; // of views in space
inline constexpr unsigned BlockEditorBackground = 4;
inline constexpr unsigned WindowText = 5; // follow the system until the user sets them
inline constexpr unsigned WindowBackground = 35;
inline constexpr unsigned PreviewBackground = 6;
inline constexpr unsigned SkyZenith = 7; // of views in perspective, as those that follow
inline constexpr unsigned SkyHorizon = 8;
inline constexpr unsigned GroundOrigin = 9; // right below
inline constexpr unsigned GroundHorizon = 10;
inline constexpr unsigned UndergroundAzimuth = 11;
inline constexpr unsigned UndergroundHorizon = 12;
inline constexpr unsigned ModelCrosshair = 13;
inline constexpr unsigned LayoutCrosshair = 14;
inline constexpr unsigned BlockEditorCrosshair = 17;
inline constexpr unsigned ModelTracking = 42;
inline constexpr unsigned LayoutTracking = 43;
inline constexpr unsigned BlockEditorTracking = 46;
inline constexpr unsigned ModelSnapMarker = 48;
inline constexpr unsigned LayoutSnapMarker = 49;
inline constexpr unsigned BlockEditorSnapMarker = 52;
inline constexpr unsigned ModelSpaceSnapMarker = 53; // of things in space
inline constexpr unsigned ModelSize = 59;            // beside what is dragged
inline constexpr unsigned ModelRubberBand = 65;
inline constexpr unsigned ModelTipText = 71;
inline constexpr unsigned ModelTipFrame = 77;
inline constexpr unsigned ModelTipBackground = 83;
inline constexpr unsigned Customised = 125;
inline constexpr unsigned PlainVectors = 126;       // switch
inline constexpr unsigned ModelCrosshairTint = 127; // switch: each axis has a colour of its own
inline constexpr unsigned ModelTrackingTint = 132;  // the same for ways that the pointer follows
inline constexpr unsigned ModelTipTint = 137;       // the same for coordinates beside the pointer
inline constexpr unsigned Count = 185;
} // namespace InterfaceColour

class ZrApColorSettings
{
public:
    ZrApColorSettings() { loadDefaultColors(); }
    // Values travel, reactors stay.
    ZrApColorSettings(const ZrApColorSettings& other) : m_values(other.m_values) {}
    ZrApColorSettings& operator=(const ZrApColorSettings& other)
    {
        m_values = other.m_values;
        return *this;
    }
    bool operator==(const ZrApColorSettings& other) const { return m_values == other.m_values; }

    unsigned getDwordProperty(unsigned property) const; // 0 for an unknown one
    Zorv::ErrorStatus setDwordProperty(unsigned property, unsigned value);
    void loadDefaultColors(); // tells nobody
    void systemColorsChanged();

    void addReactor(ZrApColorSettingsReactor* reactor) { m_reactors.add(reactor); }
    void removeReactor(ZrApColorSettingsReactor* reactor) { m_reactors.remove(reactor); }

    // For something selected on a background of this colour: the system's colours, unless they are too close.
    static void getHighlightColors(unsigned colour, unsigned alternative, unsigned& background,
                                   unsigned& text);
    static const ZrApColorSettings& defaults();

private:
    std::array<unsigned, InterfaceColour::Count> m_values;
    ZrReactorList<ZrApColorSettingsReactor, ZrApColorSettings, ZrApColorSettingsReactorData> m_reactors;

    void loadSystemColors();
    bool isEqualToSystemColors() const;
};

// Remembers what has changed since the windows were brought up to date.
class ColorSettingsReactor : public ZrApColorSettingsReactor
{
public:
    explicit ColorSettingsReactor(ZrApColorSettings* settings);
    ~ColorSettingsReactor() override;
    void propertyChanged(ZrApColorSettings* settings, ZrApColorSettingsReactorData* data) override;

    bool dirty() const { return m_hasChanged; }
    void reset() { m_hasChanged = m_changesMarks = false; }
    bool bScale() const { return m_changesMarks; } // the colours of marks that are drawn ahead

private:
    ZrApColorSettings* m_settings;
    bool m_hasChanged = false;
    bool m_changesMarks = false;
};
