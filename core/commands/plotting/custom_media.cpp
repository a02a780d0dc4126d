/*
 * Turns the paper of a layout into a size and a description that a plot device can hold, and adds
 * them to that device. describeLayoutPaper builds both from the settings, in millimetres or
 * pixels. makeCustomMedia checks the device's parts first, converts the result if the device
 * measures the other way, decides which file the paper goes into and calls addMedia. The names and
 * the scale come back in CustomPaper, so the caller can select the new paper and allow for the
 * conversion.
 */
#include "plotting/custom_media.h"

#include <cmath>

#include "application/messages.h"
#include "plotters/manager/MR_Thin_Plot_Config_Manager.h"
#include "plotting/message_names.h"
#include "plotting/plot_files.h"
#include "plotting/PlotEnvironment.h"
#include "plotting/private/plot_config_data.h"
#include "plotting/ZrPlSystemInternals.h"
#include "reporting/ZrTelemetryReporter.h"
#include "runtime/units.h"

namespace
{

struct Units {
    MR_Media_Group::Enum group;
    unsigned word;
    // The settings hold inch papers in millimetres, so dividing by this gives the size that the
    // name shows; for pixels it is 1 and changes nothing.
    double millimetres; // of one
};

constexpr Units unitsOf(ZrDbPlotSettings::PlotPaperUnits units)
{
    switch (units) {
    case ZrDbPlotSettings::kInches: return {MR_Media_Group::Inches, Message::InchesWord, zr::inch};
    case ZrDbPlotSettings::kMillimetres: return {MR_Media_Group::Millimetres, Message::MillimetresWord, 1};
    case ZrDbPlotSettings::kPixels: return {MR_Media_Group::Pixels, Message::PixelsWord, 1};
    }
    return {MR_Media_Group::Unknown, 0, 1};
}

// Goes from millimetres to pixels or back, which is why it flips isDimensional. At 300 dots an
// inch the scale is 300 / 25.4 = 11.81, so 210 mm become about 2480 pixels; the area grows by the
// square of the scale.
void multiply(MR_Media_Description& description, double scale)
{
    for (float* const value :
         {&description.size.x, &description.size.y, &description.printable.xmin, &description.printable.xmax,
          &description.printable.ymin, &description.printable.ymax})
        *value = static_cast<float>(*value * scale);
    description.printableArea = static_cast<float>(description.printableArea * scale * scale);
    description.isDimensional = !description.isDimensional;
}

// A printer of the system gets a file of its own: a free one, or the one that it has already.
ZrString fileOfPrinter(const MR_Thin_Plot_Config_Manager& manager, const ZrString& device,
                       std::wstring& papers)
{
    std::wstring path = ZrPlSystemInternals::BuildPC3Filename(device).c_str();
    constexpr std::wstring_view extension = L".PC3";
    // A file that exists is reused if its meta data names this device; otherwise the loop tries
    // "Namea.PC3", then "Nameaa.PC3", until a path is free. On a free path papers keeps what the
    // caller put in.
    while (CShlwapi::PathFileExists(path)) {
        if (manager.valueOf(path, L"\\meta\\short_net_name") == device.c_str() ||
            manager.valueOf(path, L"\\meta\\friendly_net_name") == device.c_str()) {
            papers = manager.valueOf(path, L"\\meta\\user_defined_model_pathname");
            break;
        }
        path.insert(path.size() - extension.size(), L"a");
    }
    return path.c_str();
}

ZrString firstFolder(const ZrString& folders)
{
    std::wstring first = folders.c_str();
    // Without a semicolon find gives npos and the whole text stays. "/a/b/;/c" becomes "/a/b"; a
    // text of nothing but slashes becomes empty.
    first = first.substr(0, first.find(L';'));
    first.erase(first.find_last_not_of(L"/\\") + 1);
    return first.c_str();
}

} // namespace

ZrString customMediaName(ZrDbPlotSettings::PlotPaperUnits units, double width, double height)
{
    return ZrString::format(rcCoreMsg(Message::CustomPaperName).c_str(),
                            rcCoreMsg(unitsOf(units).word).c_str(), width, height);
}

bool describeLayoutPaper(const ZrDbPlotSettings& settings, MR_Media_Size& size,
                         MR_Media_Description& description)
{
    const auto paperUnits = settings.plotPaperUnits();
    const Units units = unitsOf(paperUnits);
    double width = 0, height = 0, left = 0, low = 0, right = 0, high = 0;
    settings.getPlotPaperSize(width, height);
    settings.getPlotPaperMargins(left, low, right, high);
    // Written as !(width > 0) so that NaN is refused as well as zero and negative sizes; the sum
    // catches an infinite side.
    if (units.group == MR_Media_Group::Unknown || !(width > 0) || !(height > 0) ||
        !std::isfinite(width + height))
        return false;

    const ZrString name = customMediaName(paperUnits, width / units.millimetres, height / units.millimetres);
    const auto length = [](double value) { return static_cast<float>(value); };
    description.isDimensional = units.group != MR_Media_Group::Pixels;
    description.canonical = description.local = name.c_str();
    description.size = {length(width), length(height)};
    // A sheet 800 pixels wide without margins is printable from 0 to 799, while its size stays
    // 800.
    const int last = units.group == MR_Media_Group::Pixels; // its end is the last pixel
    description.printable = {length(left), length(width - right - last), length(low),
                             length(height - high - last)};
    description.printableArea = (description.printable.xmax - description.printable.xmin) *
                                (description.printable.ymax - description.printable.ymin);
    size.canonical = size.local = size.description = name.c_str();
    size.group = units.group;
    // Clearing the half turn makes an upside-down sheet count as upright. A sheet of 297 x 210
    // lies across when upright, and one of 210 x 297 when it is turned by a quarter.
    const bool isUpright =
        (settings.plotRotation() & ~ZrDbPlotSettings::kHalfTurn) == ZrDbPlotSettings::kUpright;
    size.isAcross = width > height ? isUpright : !isUpright;
    size.width = length(width);
    size.height = length(height);
    return true;
}

Zorv::ErrorStatus ZrPlPlotConfig::makeCustomMedia(const ZrDbPlotSettings& settings, int resolution,
                                                  CustomPaper& made)
{
    const auto manager = get_plot_environment()->plot_config_manager();
    const auto media = device_parts::media(m_data->device.get());
    const auto configuration = device_parts::configuration(m_data->device.get());
    const auto meta = device_parts::meta(m_data->device.get());
    // The code below reads these parts without testing them again. Both early returns leave made
    // as the caller passed it.
    if (!media || !configuration || !configuration->media || !meta || !meta->model) {
        if (const auto& errors = manager->errorHandler())
            errors->error(ZrPlSystemInternals::plot_resource_handle(), Message::DevicePartMissing,
                          {"makeCustomMedia", L"get_plotter_definition"});
        return PlotStatus::MediaNotMade;
    }
    MR_Media_Size size;
    MR_Media_Description description;
    if (!describeLayoutPaper(settings, size, description)) {
        ZrPlSystemInternals::log_error(MR_Exception_Type<MR_Exception::Error>(
            ZrPlSystemInternals::plot_resource_handle(), Message::PaperNotDescribed,
            {__func__, "custom_media", __LINE__, L"GetMediaFromLayout"}));
        zredLogNonFatalCoreErrorHelper(Message::PaperNotDescribed);
        return PlotStatus::MissingData;
    }
    size.kind = description.kind = MR_Media_Size::UserDefined;

    // Devices measure in pixels or in millimetres.
    made = {};
    // The device's default paper shows which way it measures. If that paper or its description
    // can't be found, or the resolution isn't positive, the layout's own units stay.
    const auto usual = media->get_media_size(media->get_default_media_size());
    const auto its = usual ? media->get_media_description(usual->description) : nullptr;
    if (its && its->isDimensional != description.isDimensional && resolution > 0) {
        // Must be worked out before multiply flips isDimensional: at 600 dots an inch it is 23.62
        // towards pixels and 0.0423 towards millimetres.
        made.scale = description.isDimensional ? resolution / zr::inch : zr::inch / resolution;
        multiply(description, made.scale);
        const MediaClass unit = mediaClassOf(usual->group);
        // isDimensional now tells the new state. A paper that came from pixels takes inches if the
        // default paper has them, and millimetres otherwise; its names still show the layout's
        // units.
        size.group = !description.isDimensional   ? MR_Media_Group::Pixels
                     : unit == MediaClass::Inches ? MR_Media_Group::Inches
                                                  : MR_Media_Group::Millimetres;
        size.width = description.size.x;
        size.height = description.size.y;
    }

    MR_Plot_Config::MediaPlace place;
    place.modelPath = meta->model->path;
    place.configurationPath = m_data->path.c_str();
    place.source = configuration->media->source;
    place.sourceEntry = configuration->media->sourceEntry;
    place.paperFolder = firstFolder(get_plot_environment()->pmp_search()).c_str();
    // A printer's paths are replaced here: the file is found by the printer's name, and modelPath
    // changes too if that file exists already.
    if (m_data->type == DeviceType::Printer)
        place.configurationPath = fileOfPrinter(*manager, m_data->name, place.modelPath).c_str();
    if (!m_data->device->addMedia(size, description, place))
        return PlotStatus::MediaNotMade;
    made.canonical = size.canonical.c_str();
    made.local = size.local.c_str();
    made.deviceFile = place.configurationPath.c_str();
    // Making the same paper twice adds no second entry, and a list that is empty stays empty.
    if (!m_data->media.empty() && !m_data->find(made.canonical.c_str()))
        m_data->media.push_back(
            std::make_shared<BoundsObj>(made.canonical.c_str(), made.local.c_str(), m_data->device));
    return Zorv::eOk;
}
