/*
 * Keeps the settings of the last plot, one set for the model and one for layouts, and carries them
 * between memory and the user's profile. The template transfer() lists the entries for both
 * directions: with a Reader it fills the settings, with a Writer it stores them, so names and
 * order can't drift apart. Both sets are read when one is first needed; updatePreviousPlot() then
 * replaces the set of its kind, and writePreviousPlotSettings() stores those that have a paper.
 */
#include "plotting/ZrPlotSettingsManager.h"

#include <algorithm>
#include <cmath>
#include <cwchar>
#include <sstream>

#include "application/messages.h"
#include "database/plot_window_view.h"
#include "database/ZrDbImpPlotSettings.h"
#include "pal/Settings.h"
#include "plotting/message_names.h"
#include "plotting/PlotEnvironment.h"
#include "settings/product_texts.h"
#include "ui/QnHostMessageBox.h"

namespace Profile = Quenlark::Zorvexa::PAL::Settings;
using Settings = ZrDbPlotSettings;

namespace
{

const wchar_t* keyOf(bool ofModel)
{
    return ofModel ? L"Previous plot settings\\Model" : L"Previous plot settings\\Layout";
}

// What the profile lacks stays as it is, but for lengths: these are 0 then.
class Reader
{
public:
    explicit Reader(const Profile::Container& values) : m_values(values) {}

    void text(const wchar_t* name, ZrString& value) const
    {
        if (const ZrString stored = m_values.getString(name, L""); !stored.empty())
            value = stored;
    }
    void real(const wchar_t* name, double& value) const
    {
        // Text that isn't a number gives 0 from wcstod, and the test turns "inf", "nan" or an
        // overflow such as "1e999" into 0 as well.
        const double stored = std::wcstod(m_values.getString(name, L""), nullptr);
        value = std::isfinite(stored) ? stored : 0;
    }
    template <class Number> void number(const wchar_t* name, Number& value, unsigned greatest) const
    {
        // The mark for a missing entry is the greatest unsigned value, so one comparison drops
        // both missing and excessive numbers. With a limit of 34, a stored 34 is taken, while 35
        // leaves the old value.
        const unsigned stored = m_values.getUInt32(name, missing);
        if (stored <= greatest)
            value = static_cast<Number>(stored);
    }
    void flag(const wchar_t* name, bool& value) const
    {
        if (const unsigned stored = m_values.getUInt32(name, missing); stored != missing)
            value = stored != 0;
    }

private:
    static constexpr unsigned missing = 0xFFFFFFFF;
    const Profile::Container& m_values;
};

class Writer
{
public:
    explicit Writer(Profile::Container& values) : m_values(values) {}

    void text(const wchar_t* name, const ZrString& value) { note(m_values.setString(name, value)); }
    // Six decimals are kept: 0.12345678 is stored as 0.123457.
    void real(const wchar_t* name, double value) { text(name, ZrString::format(L"%f", value)); }
    // The unnamed parameter is the limit that Reader checks. Writer ignores it, but needs the same
    // signature for transfer() to call either side.
    template <class Number> void number(const wchar_t* name, Number value, unsigned)
    {
        note(m_values.setUInt32(name, static_cast<unsigned>(value)));
    }
    void flag(const wchar_t* name, bool value) { number(name, value, 1); }
    bool isComplete() const { return m_isComplete; }

private:
    // One failure is remembered to the end, yet the entries after it are still written.
    void note(bool isWritten) { m_isComplete = m_isComplete && isWritten; }

    Profile::Container& m_values;
    bool m_isComplete = true;
};

template <class Side> void point(Side& side, const wchar_t* x, const wchar_t* y, ZrGePoint2d& value)
{
    side.real(x, value.x);
    side.real(y, value.y);
}

// The order and the names of the profile.
template <class Side> void transfer(Side& side, ZrDbImpPlotSettings& its)
{
    side.text(L"Setting Name", its.getPlotSettingsName);
    side.text(L"Cfg Name", its.getPlotCfgName);
    side.text(L"Papersize desc", its.getCanonicalMediaName);
    point(side, L"Paper XMin", L"Paper YMin", its.marginsLow);
    point(side, L"Paper XMax", L"Paper YMax", its.marginsHigh);
    point(side, L"Paper width", L"Paper height", its.paperSize);
    point(side, L"Origin X", L"Origin Y", its.origin);
    side.number(L"Paper units", its.plotPaperUnits, Settings::kPixels);
    side.flag(L"Viewport borders", its.plotViewportBorders);
    side.flag(L"Plot plotstyles", its.plotPlotStyles);
    side.flag(L"Show plotstyles", its.showPlotStyles);
    side.number(L"Plot rotation", its.plotRotation, Settings::kThreeQuarterTurn);
    side.flag(L"Plot centered", its.plotCentered);
    side.flag(L"Plot hidden", its.plotHidden);
    side.number(L"Plot type", its.plotType, Settings::kLayout);
    point(side, L"Window XMin", L"Window YMin", its.windowLow);
    point(side, L"Window XMax", L"Window YMax", its.windowHigh);
    side.flag(L"Use standard scale", its.useStandardScale);
    constexpr unsigned lastScale = 34;
    // Side is deduced with its const, so this holds only as long as the reader is passed as a
    // const object. A Reader that isn't const would be treated like a Writer here.
    constexpr bool reads = std::is_same_v<Side, const Reader>;
    // Reading takes only the scale that the flag above selects, because real() would set a missing
    // entry to 0 and so wipe out the other one. The flag must therefore be transferred first.
    // Writing stores both.
    if (!reads || !its.useStandardScale)
        point(side, L"Print scale numerator", L"Print scale denominator", its.customScale);
    side.text(L"Style sheet", its.getCurrentStyleSheet);
    if (!reads || its.useStandardScale) {
        side.number(L"Scale type", its.stdScaleType, lastScale);
        side.real(L"Standard scale", its.stdScale);
    }
    side.flag(L"Scale lineweights", its.scaleLineweights);
    side.flag(L"Print lineweights", its.printLineweights);
    side.flag(L"Viewports first", its.drawViewportsFirst);
    side.flag(L"Model type", its.modelType);
}

constexpr const wchar_t* viewOfWindow = L"Window view";

void readViewOfWindow(const Reader& reader, Settings& settings)
{
    ZrString text;
    reader.text(viewOfWindow, text);
    std::wistringstream stream(text.c_str());
    zr::PlotWindowView::Numbers numbers;
    // Stops at the first number that is missing or unreadable; a view is noted only when all of
    // them were read.
    if (std::ranges::all_of(numbers, [&](double& each) { return bool(stream >> each); }))
        zr::noteViewOfPlotWindow(settings, zr::PlotWindowView(numbers));
}

void writeViewOfWindow(Writer& writer, const Settings& settings)
{
    ZrString text;
    // 17 significant digits bring each double back unchanged. Without a view an empty text is
    // written, so that one from an earlier plot doesn't stay in the profile.
    if (const auto view = zr::viewOfPlotWindow(settings))
        for (const double each : view->numbers())
            text += ZrString::format(L"%.17g ", each);
    writer.text(viewOfWindow, text);
}

} // namespace

ZrPlotSettingsManager* ZrPlotSettingsManager::getInstance()
{
    static ZrPlotSettingsManager manager;
    return &manager;
}

ZrDbPlotSettings& ZrPlotSettingsManager::previous(bool ofModel)
{
    // Reading fills both places at once, so one test is enough. The bool is the index: 0 for
    // layouts, 1 for the model. The reference lasts until the settings are read again, as that
    // creates new objects.
    if (!m_previous[ofModel])
        readPreviousPlotSettings();
    return *m_previous[ofModel];
}

void ZrPlotSettingsManager::readPreviousPlotSettings()
{
    for (const bool ofModel : {true, false}) {
        m_previous[ofModel] = std::make_unique<Settings>(ofModel);
        const Profile::Container values = Profile::read().currentProfile(keyOf(ofModel));
        const Reader reader(values);
        // If the section of the profile can't be opened, the freshly made settings remain as they
        // are.
        if (values.good()) {
            transfer(reader, *m_previous[ofModel]->impSettings());
            readViewOfWindow(reader, *m_previous[ofModel]);
        }
        // The place decides, not the stored "Model type": writing picks its key by modelType(), so
        // a wrong value would put these settings into the other section.
        m_previous[ofModel]->impSettings()->modelType = ofModel;
    }
}

void ZrPlotSettingsManager::writePreviousPlotSettings()
{
    for (const std::unique_ptr<Settings>& settings : m_previous) {
        // Settings that were never read leave both sizes at 0 and are skipped by the same test as
        // settings without a paper.
        double width = 0, height = 0;
        if (settings)
            settings->getPlotPaperSize(width, height);
        if (!(width > 0 && height > 0))
            continue;
        Profile::Container values = Profile::write().currentProfile(keyOf(settings->modelType()));
        Writer writer(values);
        if (values.good()) {
            transfer(writer, *settings->impSettings());
            writeViewOfWindow(writer, *settings);
        }
        // Asked once at the end, so the user sees one message for each kind of settings, however
        // many entries failed.
        if (!writer.isComplete())
            QnHostMessageBox::simple()->show(rcCoreMsg(Message::LastPlotNotKept), MessageBoxStyle::Warning,
                                             thisProduct());
    }
}

Zorv::ErrorStatus ZrPlotSettingsManager::updatePreviousPlot(const Settings* settings)
{
    if (!settings)
        return Zorv::eNullObject;
    get_plot_environment()->set_last_used_config_name(settings->getPlotCfgName());
    // On first use previous() loads both kinds from the profile. This copy then replaces its own
    // kind, and the other keeps what was read.
    return previous(settings->modelType()).copyFrom(settings);
}
