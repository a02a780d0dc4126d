/*
 * Builds plot configurations in memory, either from a printer that the print service knows or from
 * a device file, and writes them back. openPrinter and openFile both begin with emptyDevice, add
 * papers, and only then settle the default paper, because it has to be one of those added.
 * describe turns a configuration into the named values that openFile reads, so the names used in
 * both must stay the same. Papers that users made live in a file of their own, which the device
 * file names by its path; addMedia writes both before it changes the configuration.
 */
#include "plotters/manager/MR_Thin_Plot_Config_Manager.h"

#include <algorithm>
#include <filesystem>
#include <optional>

#include "pal/Locale.h"
#include "plotters/config/papers.h"
#include "plotters/manager/device_file.h"
#include "plotters/manager/system_printers.h"
#include "runtime/fold.h"
#include "runtime/units.h"
#include "runtime/utf8.h"

namespace
{

// Compares from the last dot on, without regard to case: "A1.old.PC3" has the extension ".pc3". A
// dot in a folder's name does no harm, since the rest of the path then follows it and nothing
// matches.
bool hasExtension(const std::wstring& name, const wchar_t* extension)
{
    const auto dot = name.rfind(L'.');
    return dot != name.npos && pcfg::equal_no_case(name.substr(dot), extension);
}

// In the order of their names.
template <class Test>
bool listFiles(const std::wstring& folder, std::vector<std::wstring>& files, Test isWanted)
{
    // With an error code the iterator doesn't throw. A folder that can't be opened gives the end
    // at once, and a failure on the way ends the loop; what was found until then is still handed
    // on.
    std::error_code error;
    std::vector<std::wstring> found;
    for (std::filesystem::directory_iterator at(zr::toUtf8(folder), error), end; !error && at != end;
         at.increment(error)) {
        const std::wstring path = zr::fromUtf8(at->path().string()).c_str();
        if (isWanted(path))
            found.push_back(path);
    }
    // The system lists a folder in no certain order. Only this folder's finds are sorted, so that
    // the folders themselves keep the order in which they were given.
    std::sort(found.begin(), found.end());
    files.insert(files.end(), found.begin(), found.end());
    return !error || error == std::errc::no_such_file_or_directory; // there are none, then
}

// Folders are split by ";". False: none could be read.
template <class Test>
bool listAlong(const std::wstring& folders, std::vector<std::wstring>& files, Test isWanted)
{
    files.clear();
    bool isRead = false;
    // For "a;;b" the pieces are "a", an empty one that is passed over, and "b". The last piece has
    // no ";" behind it, so the end is held to the length of the text; one more step then takes the
    // position past it and ends the loop. An empty text names no folder and gives false.
    for (std::size_t at = 0; at <= folders.size();) {
        const auto end = std::min(folders.find(L';', at), folders.size());
        // This form of "or" always makes the call, so later folders are listed even when an
        // earlier one was read.
        if (end > at)
            isRead |= listFiles(folders.substr(at, end - at), files, isWanted);
        at = end + 1;
    }
    return isRead;
}

// Pictures have no margins.
void addPapers(MR_Media_Capabilities& media, bool arePictures)
{
    for (const MR_Standard_Paper& paper : standardPapers) {
        const bool isInPixels = paper.group == MR_Media_Group::Pixels;
        // A picture takes whatever has no margin across its width, in pixels or not. Other devices
        // take everything but the sizes in pixels.
        if (arePictures ? paper.marginX > 0 : isInPixels)
            continue;
        // Only papers of the inch group are converted; the numbers of the others go in as they
        // stand.
        const double unit = paper.group == MR_Media_Group::Inches ? zr::inch : 1;
        // A picture 768 pixels wide is therefore printable from 0 to 767, while a sheet without
        // margins is printable up to its full width.
        const int last = isInPixels; // the end of what is printable is its last pixel
        const auto length = [&](double value) { return static_cast<float>(value * unit); };
        std::wstring shown = paper.canonical;
        // People see "ISO A4 (210.00 x 297.00 MM)", while the canonical name keeps its
        // underscores, since papers are looked up by it.
        std::replace(shown.begin(), shown.end(), L'_', L' ');
        // A standard paper's margin is the sum of both sides, so half of it goes to each: 210 wide
        // with a margin of 10 is printable from 5 to 205.
        media.add({paper.canonical,
                   shown,
                   paper.group,
                   {length(paper.width), length(paper.height)},
                   {length(paper.marginX / 2), length(paper.width - paper.marginX / 2 - last),
                    length(paper.marginY / 2), length(paper.height - paper.marginY / 2 - last)}});
    }
}

// The service gives margins measured from each edge, but a description holds the bounds of the
// printable area. Right and top are therefore taken from the size: a height of 297 with a top
// margin of 4 ends at 293.
void addPaper(MR_Media_Capabilities& media, const SystemPaper& paper)
{
    const auto length = [](double value) { return static_cast<float>(value); };
    media.add({paper.name,
               paper.title.empty() ? paper.name : paper.title,
               MR_Media_Group::Millimetres,
               {length(paper.width), length(paper.height)},
               {length(paper.left), length(paper.width - paper.right), length(paper.bottom),
                length(paper.height - paper.top)}});
    if (paper.isDefault)
        media.defaultSize = paper.name;
}

// Unless somebody wants a file.
void plotOnPrinter(MR_Plotter_Definition& definition, int number, const std::wstring& printer)
{
    // Replaces the ports and flags rather than adding to them, so it has to run after the general
    // settings for files, as it does in openFile. The first printer name is the one that describe
    // writes down.
    definition.meta->number = number;
    definition.meta->model->printers[0] = printer;
    definition.configuration->io->plotsToFile = false;
    definition.capabilities->io->ports = {{MR_Port::Service}};
    definition.capabilities->io->flags.bits = 1u << MR_Flags::MayPlotToFile;
}

// Creates the nested parts that openPrinter and openFile then use without asking whether they
// exist. Whoever makes those two reach into a further part has to create it here as well.
std::shared_ptr<MR_Plot_Config> emptyDevice(MR_Plot_Config::Driver driver)
{
    const auto definition = std::make_shared<MR_Plotter_Definition>();
    definition->factory = std::make_shared<MR_Plotter_Class_Factory>();
    definition->configuration = std::make_shared<MR_Plotter_Configuration>();
    definition->configuration->io = std::make_shared<MR_Plotter_IO_Configuration>();
    definition->configuration->media = std::make_shared<MR_Media_Configuration>();
    definition->configuration->resolution = std::make_shared<MR_ResColorMem_Configuration>();
    definition->configuration->resolution->settings = std::make_shared<MR_ResColorMem_Settings>();
    definition->configuration->custom = std::make_shared<MR_Custom_Configurations>();
    definition->capabilities = std::make_shared<MR_Plotter_Capabilities>();
    definition->capabilities->io = std::make_shared<MR_Plotter_IO_Capabilities>();
    definition->capabilities->media = std::make_shared<MR_Media_Capabilities>();
    definition->meta = std::make_shared<MR_Meta_Capabilities>();
    definition->meta->model = std::make_shared<MR_Model>();
    definition->meta->family = std::make_shared<MR_Family>();
    const auto config = std::make_shared<MR_Plot_Config>();
    config->driver = driver;
    config->definition = definition;
    return config;
}

// One row for each driver that a device file can name. openFile finds its row by the type, without
// regard to case, and takes the resolution from it when the file gives none. openPrinter takes the
// first row for its PDF, so that row has to stay first.
constexpr struct {
    MR_Plot_Config::Driver driver;
    const wchar_t *type, *extension, *media, *mediaInInches; // where the desktop measures so
    double resolution;
} drivers[] = {{MR_Plot_Config::Driver::Pdf, L"PDF", L".pdf", L"ISO_A4_(210.00_x_297.00_MM)",
                L"Letter_(8.50_x_11.00_Inches)", 600},
               {MR_Plot_Config::Driver::Png, L"PNG", L".png", L"XGA_(768.00_x_1024.00_Pixels)",
                L"XGA_(768.00_x_1024.00_Pixels)", 100}};

// The separator at the end belongs to it: describe puts an item's name right behind, and openFile
// gets the bare name back by cutting off just this text.
constexpr wchar_t customFolder[] = L"\\custom\\";
constexpr wchar_t printerName[] = L"\\meta\\friendly_net_name";
constexpr wchar_t papersPath[] = L"\\meta\\user_defined_model_pathname";

// None: parts of the device are missing.
std::optional<DeviceFile> describe(const MR_Plot_Config& config)
{
    // Meta, configuration and capabilities must all be there; the parts within them may be
    // missing, and their lines are then left out. Of the papers, only the default's name and the
    // path of their file are written, not the sizes.
    const auto definition = config.definition;
    if (!definition || !definition->meta || !definition->configuration || !definition->capabilities)
        return {};
    DeviceFile file;
    for (const auto& known : drivers)
        if (known.driver == config.driver)
            file.set(L"\\meta\\driver_type", std::wstring(known.type));
    file.set(L"\\device\\description", config.description);
    file.set(L"\\meta\\description", definition->meta->description);
    if (const auto& model = definition->meta->model) {
        file.set(L"\\meta\\short_net_name", model->driver);
        // openFile takes the presence of this line as the sign that the device plots on a printer,
        // so it's written for system printers alone.
        if (definition->meta->isSystemPrinter())
            file.set(printerName, model->printers[0]);
        file.set(papersPath, model->path);
    }
    if (const auto& resolution = definition->configuration->resolution; resolution && resolution->settings)
        file.set(L"\\device\\resolution", resolution->settings->largestResolution);
    if (const auto& media = definition->capabilities->media)
        file.set(L"\\media\\default", media->defaultSize);
    if (const auto& custom = definition->configuration->custom)
        for (const auto& [name, value] : custom->items)
            file.set(customFolder + name, value);
    return file;
}

// A printer of the system has had no file of its own until now.
bool namePapersIn(const std::wstring& path, const MR_Plot_Config& config, const std::wstring& papers)
{
    // When the file already names these papers, nothing is written. Otherwise just this one value
    // changes and the others that were read are kept; only where no device file can be read is the
    // whole device described anew.
    auto file = DeviceFile::read(path);
    if (file && file->text(papersPath) == papers)
        return true;
    if (!file)
        file = describe(config);
    if (!file)
        return false;
    file->set(papersPath, papers);
    return file->write(path);
}

} // namespace

bool pcfg::equal_no_case(const std::wstring& a, const std::wstring& b)
{
    return zr::compareFolded(a.c_str(), b.c_str()) == 0;
}

// The result points into the items, so it's good only as long as that entry stays there. Null
// means that there is no such item, which differs from an item with an empty value.
const std::wstring* MR_Custom_Configurations::find(const std::wstring& name) const
{
    const auto found = items.find(name);
    return found == items.end() ? nullptr : &found->second;
}

// The device takes it up only when it is written down: else it would be gone with the program.
bool MR_Plot_Config::addMedia(const MR_Media_Size& size, const MR_Media_Description& description,
                              const MediaPlace& place)
{
    if (!definition || !definition->capabilities || !definition->capabilities->media || !definition->meta ||
        !definition->meta->model)
        return false;
    // A reference to the device's own papers. They stay as they are until both files are written,
    // so a failure doesn't leave the open device with a paper that isn't kept.
    MR_Media_Capabilities& media = *definition->capabilities->media;
    std::wstring path = place.modelPath;
    // A device without a paper file gets one named after its configuration: "plotters/A1.pc3"
    // leads to "A1.pmp" in the paper folder, or in "plotters/" when no such folder is given.
    // Without any slash, adding 1 to "not found" wraps round to 0, so the folder part is empty and
    // the name stays whole.
    if (path.empty()) {
        const auto slash = place.configurationPath.find_last_of(L"/\\");
        std::wstring name = place.configurationPath.substr(slash == std::wstring::npos ? 0 : slash + 1);
        name = name.substr(0, name.rfind(L'.')) + L".pmp";
        path = place.paperFolder.empty() ? place.configurationPath.substr(0, slash + 1) + name
                                         : place.paperFolder + L"/" + name;
    }
    // A second collection with the new paper in it, made only for writing. writePapers picks the
    // user's papers out of it, so standard ones may be in here too.
    MR_Media_Capabilities all;
    for (const auto& known : media.sizes)
        if (const auto its = media.get_media_description(known->description))
            all.add(*known, *its);
    all.add(size, description);
    // The papers go first: if they can't be written, the device file isn't touched and never
    // points to a file that failed.
    if (!writePapers(path, all) || !namePapersIn(place.configurationPath, *this, path))
        return false;
    media.add(size, description);
    definition->meta->model->path = path;
    return true;
}

MR_Thin_Plot_Config_Manager::MR_Thin_Plot_Config_Manager(std::shared_ptr<MR_Error_Handler> errors)
    : m_errors(std::move(errors))
{
}

// The identifiers are the very names, which openPrinter accepts. Having no printers isn't a
// failure: the lists are then empty and the result is still true.
bool MR_Thin_Plot_Config_Manager::listPrinters(std::vector<std::wstring>& names,
                                               std::vector<std::wstring>& identifiers) const
{
    names.clear();
    for (const SystemPrinter& printer : systemPrinters())
        names.push_back(printer.name);
    identifiers = names;
    return true;
}

bool MR_Thin_Plot_Config_Manager::listConfigurations(const std::wstring& folders,
                                                     std::vector<std::wstring>& files) const
{
    return listAlong(folders, files, [](const std::wstring& path) { return hasExtension(path, L".pc3"); });
}

bool MR_Thin_Plot_Config_Manager::listStyleTables(const std::wstring& folders, long kinds,
                                                  std::vector<std::wstring>& files) const
{
    // Named tables cover two bits, 1 and 2, and either of them is enough for ".stb". Colour tables
    // are bit 4, so 7 lists both kinds.
    return listAlong(folders, files, [&](const std::wstring& path) {
        return ((kinds & ColourTables) && hasExtension(path, L".ctb")) ||
               ((kinds & NamedTables) && hasExtension(path, L".stb"));
    });
}

// The service takes PDF from everybody and turns it into what the printer understands.
MR_Thin_Plot_Config_Manager::Config MR_Thin_Plot_Config_Manager::openPrinter(const std::wstring& name) const
{
    // The list is kept in a variable because the iterator found below points into it. Case doesn't
    // matter in the search, but from then on the service's own spelling is used.
    const auto printers = systemPrinters();
    const auto printer = std::find_if(printers.begin(), printers.end(), [&](const SystemPrinter& known) {
        return pcfg::equal_no_case(known.name, name);
    });
    if (printer == printers.end())
        return nullptr;
    const Config config = emptyDevice(MR_Plot_Config::Driver::Pdf);
    MR_Plotter_Definition& definition = *config->definition;
    definition.meta->family->name = L"System";
    definition.meta->model->name = printer->name;
    definition.meta->model->driver = printer->driver;
    plotOnPrinter(definition, MR_Meta_Capabilities::SystemPrinter, printer->name);
    definition.configuration->resolution->settings->largestResolution =
        static_cast<float>(drivers[0].resolution);
    definition.capabilities->io->defaultExtension = drivers[0].extension;
    MR_Media_Capabilities& media = *definition.capabilities->media;
    for (const SystemPaper& paper : papersOf(printer->name))
        addPaper(media, paper);
    // A printer that tells of no papers is offered the standard ones, without those in pixels.
    if (media.sizes.empty())
        addPapers(media, false);
    // The default may be unset, or name a paper that isn't in the list. The first paper then takes
    // its place, which needs a list that isn't empty; the step before sees to that.
    if (!media.get_media_size(media.defaultSize))
        media.defaultSize = media.sizes.front()->canonical;
    return config;
}

MR_Thin_Plot_Config_Manager::Config MR_Thin_Plot_Config_Manager::openFile(const std::wstring& path) const
{
    const auto file = DeviceFile::read(path);
    const std::wstring type = file ? file->text(L"\\meta\\driver_type") : std::wstring();
    const auto driver = std::find_if(std::begin(drivers), std::end(drivers), [&](const auto& known) {
        return pcfg::equal_no_case(type, known.type);
    });
    // A file that couldn't be read has no type and ends here as well. Past this point the file is
    // there, so it's used without another check.
    if (driver == std::end(drivers))
        throw MR_Exception_Type<MR_Exception::Error>(0, 0, {__func__, "device file", __LINE__, path});

    const Config config = emptyDevice(driver->driver);
    MR_Plotter_Definition& definition = *config->definition;
    config->description = file->text(L"\\device\\description");
    MR_Meta_Capabilities& meta = *definition.meta;
    meta.description = file->text(L"\\meta\\description");
    meta.family->name = meta.model->name = driver->type;
    meta.model->driver = file->text(L"\\meta\\short_net_name");
    meta.model->path = file->text(papersPath);
    // Keeps a value written by hand within 1 and 10000: 0 becomes 1, and "1,200" is 1200. A
    // missing or unreadable one gives the driver's own, 600 or 100.
    definition.configuration->resolution->settings->largestResolution = static_cast<float>(
        std::clamp(file->number(L"\\device\\resolution", driver->resolution), 1.0, 10000.0));
    definition.configuration->custom->items = file->below(customFolder);
    definition.configuration->io->plotsToFile = true;
    definition.configuration->io->port = L"FILE:";
    definition.capabilities->io->defaultExtension = driver->extension;
    definition.capabilities->io->ports = {{MR_Port::File}};
    definition.capabilities->io->flags.bits = 1u << MR_Flags::MayPlotToFile;
    // Comes after the settings for a file because it replaces some of them: with a printer named,
    // the device no longer plots to a file by default.
    if (const std::wstring printer = file->text(printerName); !printer.empty())
        plotOnPrinter(definition, MR_Meta_Capabilities::SystemPrinterFile, printer);
    MR_Media_Capabilities& media = *definition.capabilities->media;
    // Standard papers come first, then those in the device file itself, then those in the separate
    // file it names.
    addPapers(media, driver->driver == MR_Plot_Config::Driver::Png);
    readPapers(path, media); // that somebody has written there by hand
    if (!meta.model->path.empty())
        readPapers(meta.model->path, media);
    // Looked up only now, so that the default may be a paper which a user made. An unknown name
    // gives way to the driver's usual paper for the local measures.
    media.defaultSize = file->text(L"\\media\\default");
    if (!media.get_media_size(media.defaultSize))
        media.defaultSize =
            Quenlark::Zorvexa::PAL::Locale::usesMetricMeasures() ? driver->media : driver->mediaInInches;
    return config;
}

// False when parts of the configuration are missing, and also when the file can't be written.
bool MR_Thin_Plot_Config_Manager::save(const MR_Plot_Config& config, const std::wstring& path) const
{
    const auto file = describe(config);
    return file && file->write(path);
}

std::wstring MR_Thin_Plot_Config_Manager::valueOf(const std::wstring& path, const std::wstring& name) const
{
    const auto file = DeviceFile::read(path);
    return file ? file->text(name) : std::wstring();
}

void MR_Thin_Plot_Config_Manager::setCurrent(Config config, std::wstring name)
{
    m_current = std::move(config);
    m_currentName = std::move(name);
}

// Spares its callers the steps in between: null stands for a missing definition, missing
// capabilities or missing media.
static std::shared_ptr<MR_Media_Capabilities> mediaOf(const MR_Plot_Config& config)
{
    return config.definition && config.definition->capabilities ? config.definition->capabilities->media
                                                                : nullptr;
}

// True with an empty list means that the device has media but no sizes; false means that it has no
// media at all.
bool MR_Thin_Plot_Config_Manager::mediaNames(const MR_Plot_Config& config,
                                             std::vector<MR_Media_Names>& names) const
{
    names.clear();
    const auto media = mediaOf(config);
    if (media)
        for (const auto& size : media->sizes)
            names.push_back({size->canonical, size->local});
    return media != nullptr;
}

std::shared_ptr<MR_Media_Info> MR_Thin_Plot_Config_Manager::mediaInfo(const MR_Plot_Config& config,
                                                                      const std::wstring& canonical) const
{
    // Goes in two steps: the canonical name leads to a size, and the size names its description,
    // which holds the measures. If either is missing, the result is null.
    const auto media = mediaOf(config);
    const auto size = media ? media->get_media_size(canonical) : nullptr;
    const auto description = size ? media->get_media_description(size->description) : nullptr;
    if (!description)
        return nullptr;
    return std::make_shared<MR_Media_Info>(
        MR_Media_Info{description->size, description->printable, size->group});
}

std::wstring MR_Thin_Plot_Config_Manager::defaultMedia(const MR_Plot_Config& config) const
{
    const auto media = mediaOf(config);
    return media ? media->defaultSize : std::wstring();
}
