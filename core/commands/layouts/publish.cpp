// PUBLISH: sheets of one or more drawings, plotted together. It asks on the command line until a host shows
// its dialog.
#include <algorithm>
#include <functional>
#include <optional>
#include <set>

#include "application/current_drawing.h"
#include "application/open_file.h"
#include "application/prompt_hooks.h"
#include "application/say.h"
#include "application/script_host.h"
#include "application/Silence.h"
#include "application/ZrDocGlobals.h"
#include "base/ZrScopeGuard.h"
#include "database/classic_print.h"
#include "database/layout/layouts.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "documents/DocumentActivity.h"
#include "documents/ZrApDocManager.h"
#include "documents/ZrApDocument.h"
#include "hostui/file_requests.h"
#include "layouts/layout_command.h"
#include "layouts/message_names.h"
#include "layouts/plot_command.h"
#include "layouts/plot_document.h"
#include "layouts/plot_entries.h"
#include "layouts/plot_services.h"
#include "layouts/PlotProgressHelper.h"
#include "pal/FileSystem.h"
#include "plotters/pdf.h"
#include "plotting/plot_files.h"
#include "plotting/plot_status.h"
#include "plotting/PlotEnvironment.h"
#include "plotting/spooling.h"
#include "plotting/ZorvPlotHostAppServices.h"
#include "plotting/ZrPlDSDData.h"
#include "plotting/ZrPlPlotConfig.h"
#include "plotting/ZrPlPlotEngine.h"
#include "plotting/ZrPlPlotInfo.h"
#include "properties/property_values.h"
#include "questions/questions.h"
#include "questions/typed_names.h"
#include "references/missing_files.h"
#include "references/newer_files.h"
#include "regeneration/unseen_views.h"
#include "requests/prompts.h"
#include "runtime/file_names.h"
#include "runtime/named_files.h"
#include "runtime/utf8.h"
#include "undo/undo_records.h"
#include "variables/system_variables.h"

namespace FileSystem = Quenlark::Zorvexa::PAL::FileSystem;

namespace
{
// Entries made from layout names carry no drawing name, and an empty one means the current
// drawing. Otherwise the files are compared, not the spelling of their paths.
bool isCurrentDrawing(const ZrPlDSDEntry& sheet)
{
    return sheet.dwgName().empty() || FileSystem::equivalent(sheet.dwgName(), GetCurrentDrawingName());
}

ZrString titleOf(const ZrPlDSDEntry& sheet)
{
    return sheet.title().empty() ? sheet.layout() : sheet.title();
}

// Null if the drawing isn't open.
ZrApDocument* openDocument(const ZrString& file)
{
    const std::unique_ptr<ZrApDocumentIterator> each(zrDocManagerPtr()->newZrApDocumentIterator());
    for (; !each->done(); each->step())
        if (FileSystem::equivalent(each->document()->fileName(), file))
            return each->document();
    return nullptr;
}

// Drawings come and go outside of commands only. This one goes on behind it.
void outsideOfCommand(std::function<void()> work)
{
    // Only the address of work is handed over, so the call must have run it before this function
    // returns. The lambda captures nothing because a plain function pointer is expected here.
    zrDocManagerPtr()->executeInApplicationContext(
        [](void* data) { (*static_cast<std::function<void()>*>(data))(); }, &work);
}

// Another drawing is in front while it lives; one that wasn't open is closed again.
class DrawingInFront
{
public:
    // The drawing in front is noted before open() can change it. Opening may fail, so the object
    // has to be tested before anybody works in the drawing; it is true only when the lock was
    // obtained too.
    explicit DrawingInFront(const ZrString& file) : m_before(zrDocManagerPtr()->mdiActiveDocument())
    {
        outsideOfCommand([&] { open(file); });
    }
    ~DrawingInFront()
    {
        outsideOfCommand([this] { leave(); });
    }
    DrawingInFront(const DrawingInFront&) = delete;
    DrawingInFront& operator=(const DrawingInFront&) = delete;

    explicit operator bool() const { return m_isLocked; }

private:
    void open(const ZrString& file)
    {
        const MissingFilesUntold plotsTell;
        ZrApDocManager& documents = *zrDocManagerPtr();
        m_document = openDocument(file);
        // Marks a drawing that was opened here and so must be closed here. The call returns a
        // status and not the document, hence the second search.
        m_isOurs = !m_document && documents.appContextOpenDocument(file) == Zorv::eOk;
        if (m_isOurs)
            m_document = openDocument(file);
        if (m_document && documents.mdiActiveDocument() != m_document)
            documents.activateDocument(m_document);
        m_isLocked = m_document && documents.lockDocument(m_document) == Zorv::eOk;
    }
    // Undoes open() step by step. Each step has its own condition, so this also works after an
    // opening that failed halfway. The lock goes before the drawing is closed, and the earlier
    // drawing comes back last.
    void leave()
    {
        ZrApDocManager& documents = *zrDocManagerPtr();
        if (m_isLocked)
            documents.unlockDocument(m_document);
        if (m_isOurs && m_document)
            ZrApDocManager::appContextCloseDocument(m_document);
        if (m_before && documents.mdiActiveDocument() != m_before)
            documents.activateDocument(m_before);
    }

    ZrApDocument* const m_before;
    ZrApDocument* m_document = nullptr;
    bool m_isOurs = false, m_isLocked = false;
};

// True if no sheet belongs to another drawing and each layout of the current one is listed; order
// and repeats don't matter.
bool holdsAllSheets(const ZrPlDSDData& job)
{
    const std::vector<ZrPlDSDEntry> sheets = job.sheets();
    return std::ranges::all_of(sheets, isCurrentDrawing) &&
           std::ranges::all_of(sheetsOf(*curDwg), [&](const ZrString& name) {
               return std::ranges::find(sheets, name, &ZrPlDSDEntry::layout) != sheets.end();
           });
}

bool isTogether(const ZrPlDSDData& job)
{
    return job.sheetType() != ZrPlDSDData::kSinglePdf && job.sheetType() != ZrPlDSDData::kOwnDevices;
}

// What is told at the end, when the user's drawing is in front again.
class Publisher
{
public:
    // m_job is declared before m_progress, so the count is read from the member, after the job has
    // been moved into it.
    Publisher(ZrPlDSDData job, std::unique_ptr<ZrPlPlotConfig> device, PlotEnginePointer engine)
        : m_job(std::move(job)), m_device(std::move(device)),
          m_progress(nullptr, false, m_job.numberOfDSDEntries(), nullptr, true), m_engine(std::move(engine))
    {
    }

    void run()
    {
        ZrApDocument& document = *zrDocManagerPtr()->curDocument();
        document.pushDbmod(); // layouts were only looked at
        // Puts back the state of changes and the global flag whichever way run() is left.
        const ZrScopeGuard asBefore([&] {
            document.popDbmod();
            plotsAllSheets() = false;
        });
        plotsAllSheets() = isTogether(m_job) && holdsAllSheets(m_job);
        setDbMod(DbMod::Variables); // else the program's empty first drawing makes room for those with sheets
        m_engine->beginPlot(m_progress.get_progdlg());
        // A sheet whose drawing can't be brought to the front only adds to the report, and the
        // next ones are still tried. Cancelling ends the loop.
        for (int i = 0; i < m_job.numberOfDSDEntries() && !m_isCancelled; ++i)
            if (const ZrPlDSDEntry& sheet = m_job.DSDEntryAt(i); bringToFront(sheet))
                inDrawing([&] { plot(sheet, i); });
            else
                m_report += wordsOf(FileSystem::exists(sheet.dwgName()) ? Message::SheetsNotOpened
                                                                        : Message::NoSuchPlotName,
                                    sheet.dwgName());
        // Has to come before the report, which belongs in the user's drawing. Where sheets are
        // plotted separately, this ends their last document and clears m_hasDocument, so only a
        // common document is ended on the next line.
        leaveDrawing();
        const Zorv::ErrorStatus written = m_hasDocument ? m_engine->endDocument() : Zorv::eOk;
        m_engine->endPlot();
        report(written == Zorv::eOk || m_isCancelled);
    }

private:
    // Sheets of one drawing that follow each other share it.
    bool bringToFront(const ZrPlDSDEntry& sheet)
    {
        // For sheets of A, A, B and A, a drawing is brought to the front three times. A missing
        // plotter means that the last attempt failed or none was made, and then even the same name
        // is tried again.
        if (!m_plotter || sheet.dwgName() != m_drawingName) {
            leaveDrawing();
            m_drawingName = sheet.dwgName();
            if (!isCurrentDrawing(sheet))
                m_drawing = std::make_unique<DrawingInFront>(m_drawingName);
            // m_drawing is null for the user's own drawing, which needs no opening. Changed
            // references are read before the silence begins.
            if (!m_drawing || *m_drawing) {
                inDrawing([] { readChangedReferences(*curDwg); });
                m_silence.emplace();
                m_unseen.emplace();
                m_plotter = std::make_unique<PlotCommandLine>();
            }
        }
        return m_plotter != nullptr;
    }
    // The user's own one is locked by this command, others aren't.
    void inDrawing(const std::function<void()>& work) const { m_drawing ? outsideOfCommand(work) : work(); }
    void leaveDrawing()
    {
        // The order is fixed: a separate job ends while its drawing is still in front, the plotter
        // goes while the drawing it worked in is there, and m_drawing goes last because its
        // destructor leaves that drawing. Before the first sheet there is nothing to end, and the
        // call has no effect.
        if (!isTogether(m_job))
            endJob();
        inDrawing([this] { m_plotter.reset(); }); // shows the layout that was in front
        m_silence.reset();
        m_unseen.reset();
        m_drawing.reset();
    }

    // A printer gets it now, or refuses all of its sheets.
    void endJob()
    {
        // The flag is cleared before the document is ended, so a second call doesn't end it twice.
        // If 5 sheets count as plotted and the 3 of this job are refused, m_plotted falls back to
        // 2.
        if (std::exchange(m_hasDocument, false) && m_engine->endDocument() != Zorv::eOk && !m_isCancelled) {
            m_report += whyNotPrinted(*m_first->validatedConfig());
            m_plotted -= m_sheetsOfJob;
        }
        m_sheetsOfJob = 0;
    }

    void plot(const ZrPlDSDEntry& sheet, int index)
    {
        const int count = m_job.numberOfDSDEntries();
        m_progress.SetProgressInfo(GetCurrentDrawingName(), sheet.layout(), index, count,
                                   PlotProgressHelper::kPublish);
        const int copies = std::max(m_job.noOfCopies(), 1);
        // Nothing in this class sets m_hasDocument to true; it changes through this bundle, which
        // plotInto gets. The callback lets the plotter end a job between two sheets.
        const SheetsOfPlot plot{*m_engine,
                                m_device.get(),
                                m_job.destinationName(),
                                isTogether(m_job),
                                copies,
                                m_hasDocument,
                                {m_first, [this] { endJob(); }},
                                m_progress.get_progdlg(),
                                index + 1 == count,
                                m_files};
        ZrString reason;
        const Zorv::ErrorStatus status = m_plotter->plotInto(plot, sheet, reason);
        // Cancelling isn't a failure of the sheet: it leaves no line in the report, but stops the
        // loop in run().
        m_isCancelled = status == PlotStatus::PlotCancelled;
        if (status == Zorv::eOk) {
            ++m_plotted;
            ++m_sheetsOfJob;
            for (const PlotRemark& each : m_plotter->remarks())
                remember(each, nameOf(sheet));
        } else if (!m_isCancelled)
            m_report += ZrString::format(rcCoreMsg(Message::SheetIsLeftOut), nameOf(sheet), reason);
    }

    // Drawings of one project mostly call their sheets the same.
    ZrString nameOf(const ZrPlDSDEntry& sheet) const
    {
        // If A.dwg and B.dwg both have a sheet "Plan", each is reported together with its drawing.
        // A title that occurs in one drawing only stands alone.
        const ZrString title = titleOf(sheet);
        const bool isClear = std::ranges::all_of(m_job.sheets(), [&](const ZrPlDSDEntry& other) {
            return titleOf(other) != title || other.dwgName() == sheet.dwgName();
        });
        return isClear ? title
                       : ZrString::format(rcCoreMsg(Message::SheetOfDrawing), title,
                                          zr::withoutFolder(sheet.dwgName()));
    }

    // Most are true of several.
    void remember(const PlotRemark& remark, const ZrString& sheet)
    {
        // Equal remarks share one entry, which gathers the names of their sheets, such as "Plan,
        // Section", in the order of plotting.
        const auto known = std::ranges::find(m_remarks, remark, &Remark::first);
        if (known == m_remarks.end())
            m_remarks.push_back({remark, sheet});
        else
            known->second += L", " + sheet;
    }

    void report(bool isWritten)
    {
        // Must be tested before the remarks are added: up to here m_report holds only what went
        // wrong with sheets, drawings or printers. With some sheets plotted this is a shortfall,
        // with none a mistake.
        if (!m_report.empty())
            m_plotted > 0 ? noteShortfall() : noteMistake(); // a program goes on with its next list
        for (const auto& [remark, sheets] : m_remarks) {
            if (remark.isMistake)
                noteShortfall();
            m_report += ZrString::format(rcCoreMsg(Message::RemarkOnSheets), sheets, remark.text);
        }
        aprint(m_report);
        // Cancelling outranks the other outcomes. That there is nothing to plot is said only if no
        // reason has been printed yet.
        if (m_isCancelled)
            say(Message::PlotIsCancelled);
        else if (m_plotted > 0)
            tellWhere(isWritten);
        else if (m_report.empty())
            say(Message::NothingToPlot);
    }

    void tellWhere(bool isWritten) const
    {
        if (!isWritten)
            say(Message::PlotNotWritten, m_job.destinationName());
        else if (m_job.destinationName().empty())
            say(Message::SheetsArePrinted, m_plotted);
        else
            say(isTogether(m_job) ? Message::SheetsArePublished : Message::SheetsArePlotted, m_plotted,
                m_job.destinationName());
    }

    ZrPlDSDData m_job;
    const std::unique_ptr<ZrPlPlotConfig> m_device; // null: each sheet has its own
    PlotProgressHelper m_progress;
    const PlotEnginePointer m_engine;
    // True while the engine has a document that still needs endDocument().
    bool m_hasDocument = false;
    std::unique_ptr<ZrPlPlotInfo> m_first; // sheet of the job that a printer is getting
    // Plotted since the last endJob(), to be taken off m_plotted if the printer refuses the job.
    int m_sheetsOfJob = 0;
    std::set<ZrString> m_files;
    using Remark = std::pair<PlotRemark, ZrString>; // and on which sheets
    std::vector<Remark> m_remarks;
    ZrString m_drawingName;
    std::unique_ptr<DrawingInFront> m_drawing; // null: the user's
    std::optional<Silence> m_silence;          // sheet after sheet comes up: nobody wants to read of it
    std::optional<NobodyLooks> m_unseen;       // each is drawn for its page alone
    std::unique_ptr<PlotCommandLine> m_plotter;
    ZrString m_report;
    int m_plotted = 0;
    bool m_isCancelled = false;
};

// Of the first pattern that it fits.
std::size_t placeAmong(const ZrString& names, const ZrString& layout, const std::vector<ZrString>& layouts)
{
    const std::wstring list = names.c_str();
    std::size_t place = 0;
    // For "B*,A1" the layout B2 gets 0 and A1 gets 1; one that fits no pattern gets 2, the number
    // of patterns. The break skips the increment, and <= lets an empty pattern at the end have its
    // turn.
    for (std::size_t start = 0; start <= list.size(); ++place) {
        const std::size_t end = std::min(list.find(L',', start), list.size());
        if (TypedPatterns(list.substr(start, end - start).c_str(), layouts).fit(layout))
            break;
        start = end + 1;
    }
    return place;
}

// Patterns, between commas. The model is no sheet unless somebody names it.
std::vector<ZrPlDSDEntry> sheetsNamed(const ZrString& names)
{
    std::vector<ZrPlDSDEntry> sheets;
    std::vector<ZrString> layouts = sheetsOf(*curDwg);
    // The added commas make this a search for a whole name: "A1,Model" contains it, "Model2"
    // doesn't. A pattern such as "*" alone doesn't bring the model in.
    if ((L"," + ZrString(names).makeUpper() + L",").find(L",MODEL,") != ZrString::npos)
        layouts.push_back(zr::modelLayout);
    TypedPatterns wanted(names, layouts);
    for (const ZrString& layout : layouts)
        if (wanted.fit(layout))
            sheets.emplace_back().setLayout(layout);
    // The sort is stable, so layouts of one pattern keep their order among themselves, while
    // "B*,A*" puts those with B first.
    std::ranges::stable_sort(sheets, {}, [&](const ZrPlDSDEntry& sheet) { // as he wants them bound
        return placeAmong(names, sheet.layout(), layouts);
    });
    if (!sheets.empty()) // else it may be a file
        for (const ZrString& missing : wanted.unused()) {
            say(Message::NoSuchLayout, missing);
            aprint(L"\n");
        }
    return sheets;
}

std::vector<ZrPlDSDEntry> allSheets()
{
    return sheetsNamed(L"*");
}

// For another time.
void writeList(ZrPlDSDData job)
{
    const ZrString drawing = GetCurrentDrawingName();
    if (!getSysVarInt(L"DWGTITLED")) {
        say(Message::SheetListNeedsName);
        return;
    }
    ZrString file, usual;
    GetDefaultNameFromDocName(L"dsd", usual);
    const int answer = askFileName(rcCoreMsg(Message::SheetListTitle), usual, L"dsd", FileRequest::ForSaving,
                                   rcCoreMsg(Message::AskSheetListFile), nullptr, file);
    if (answer == FileRequest::Default)
        file = usual;
    else if (answer != FileRequest::Given)
        return;
    // The job is a copy, so the caller's sheets keep their empty drawing names. In the file the
    // name is needed, as an empty one would mean whichever drawing is current when the list is
    // read.
    std::vector<ZrPlDSDEntry> sheets = job.sheets();
    for (ZrPlDSDEntry& sheet : sheets) {
        sheet.setDwgName(drawing);
        sheet.setTitle(titleOf(sheet));
    }
    job.setSheets(std::move(sheets));
    if (job.writeDSD(file))
        say(Message::SheetListIsWritten, file);
}

std::unique_ptr<ZrPlPlotConfig> pdfDevice()
{
    return plotDeviceNamed(zrplPlotConfigManagerPtr()->getStdConfigName(kPdfDevice));
}

// False: the user has given it up.
bool askSheets(ZrPlDSDData& job)
{
    for (;;) {
        ZrString list;
        const auto tellLayouts = [] {
            say(Message::ListedLayouts);
            for (const ZrString& layout : sheetsOf(*curDwg))
                aprintf(L"  %s\n", layout);
        };
        if (askNameInLine(Message::AskSheetList, list, {.list = tellLayouts}).isCancelled())
            return false;
        // An empty answer stands for all layouts. Other text is tried as layout patterns first,
        // then as a list file, then with .dsd behind it; if none of these works, the question
        // comes again. After reading a list file nobody is asked where the sheets go.
        job.setSheets(list.empty() ? allSheets() : sheetsNamed(list));
        if (job.numberOfDSDEntries() == 0 && !list.empty()) {
            if (job.readDSD(list) || job.readDSD(list + L".dsd")) {
                for (const ZrString& title : job.leftOut())
                    say(Message::ListedSheetIsLeftOut, title);
                return true;
            }
            refuseAnswer(Message::NoSheetList, list);
            continue;
        }
        const auto askWhere = [] { return askWord(Message::AskWhereSheetsGo, {.byDefault = L"Onefile"}); };
        Answer where = askWhere();
        // Keep writes the list and asks again, so the sheets can still be plotted afterwards.
        // Onefile leaves the sheet type as it is.
        for (; where.is(L"Keep"); where = askWhere())
            writeList(job);
        if (where.is(L"Files"))
            job.setSheetType(ZrPlDSDData::kSinglePdf);
        else if (where.is(L"Devices"))
            job.setSheetType(ZrPlDSDData::kOwnDevices);
        return where.isOption();
    }
}

// Sheets of other drawings tell it when they are open.
bool mayWriteFiles(const ZrPlDSDEntry& sheet)
{
    // Sheets that aren't looked into here count as writing files, so that the destination is asked
    // for.
    if (!isCurrentDrawing(sheet) || sheet.setupType() != ZrPlDSDEntry::kOriginal)
        return true;
    ZrDbLayout* const layout = zrdbLayoutManager()->findLayoutNamed(sheet.layout(), curDwg);
    if (!layout)
        return false;
    // A layout that was never set up is judged by the default device. The layout must be closed
    // again before the function returns.
    const bool isSetUp = !ZorvPlotInternalServices::instance()->plotSetupIsUninitialized(layout);
    const auto device =
        plotDeviceNamed(isSetUp ? layout->getPlotCfgName() : get_plot_environment()->default_config_name());
    layout->close();
    return device && !isSpooled(*device) &&
           (device->isPlotToFile() || device->plotToFileCapability() == PlotToFileCapability::Always);
}

// False: the user has given it up.
bool askDestination(ZrPlDSDData& job, const ZrPlPlotConfig& device)
{
    const ZrString usual = get_plot_environment()->host_services().plotToFileLocation();
    ZrString name = job.destinationName();
    // A name that the job already has is offered as it is. Otherwise "Plan.dwg" leads to Plan.pdf
    // in the usual folder; in a name without a dot, rfind gives npos and the whole name is kept.
    if (isTogether(job)) {
        const ZrString drawing = getSysVarString(L"DWGNAME");
        if (name.empty())
            name = usual + L"/" + drawing.substr(0, drawing.rfind(L'.')) + L".pdf";
        if (!ZorvPlotInternalServices::instance()->promptPlotFileName(&device, name))
            return false;
    } else {
        // The folder of the job is offered if it exists, else the usual one. A typed "out" is
        // looked for inside the offered folder first, and only then taken by itself.
        const ZrString offered = FileSystem::is_directory(name) ? name : usual;
        while (askNameInLine(Message::AskSheetFolder, name, {.byDefault = offered}).isGiven()) {
            name = zr::fileToRead(name);
            // Nobody who works in a window knows where the program was started.
            if (const ZrString inside = zr::fileToRead(FileSystem::concatPathToBasePath(name, offered));
                FileSystem::is_directory(inside))
                name = inside;
            if (FileSystem::is_directory(name))
                break;
            say(Message::NoSheetFolder);
        }
    }
    job.setDestinationName(name);
    // The loop above also ends when no folder is given, so it is cancel() that tells whether the
    // user gave up.
    return !cancel();
}
} // namespace

void cchPUBLISH()
{
    ZrPlDSDData job;
    if (!curDwg || !askSheets(job))
        return;
    // Needed even if each sheet uses its own device, since askDestination takes it. Only after
    // that is it dropped, and null then tells Publisher to use the devices of the sheets.
    auto device = pdfDevice();
    if (job.numberOfDSDEntries() == 0 || !device) {
        say(Message::NothingToPlot);
        return;
    }
    const bool usesOwnDevices = job.sheetType() == ZrPlDSDData::kOwnDevices;
    // One device for all sheets needs a destination in any case. With their own devices it is
    // asked for only if at least one sheet may write a file.
    if ((!usesOwnDevices || std::ranges::any_of(job.sheets(), mayWriteFiles)) &&
        !askDestination(job, *device))
        return;
    if (usesOwnDevices)
        device.reset();
    ZrPlPlotEngine* engine = nullptr;
    if (ZrPlPlotFactory::createPublishEngine(engine) != Zorv::eOk) {
        say(Message::PlotRunsAlready);
        return;
    }
    Publisher(std::move(job), std::move(device), PlotEnginePointer(engine)).run();
}

// The client's letter or scan may have the name of the drawing, and so may his exchange file beside it.
static bool isOfOthers(const ZrString& pages)
{
    if (!FileSystem::exists(pages))
        return false;
    // A PDF that names no drawing at all belongs to others. One that names a different drawing
    // does so only while that drawing lies in the same folder: if Plan.pdf names Old.dwg and
    // Old.dwg is gone, the answer is false.
    const std::optional<ZrString> drawing = drawingOfPdf(pages);
    return !drawing || (!drawing->empty() && *drawing != getSysVarString(L"DWGNAME") &&
                        FileSystem::exists(zr::folderOf(pages) + *drawing));
}

void publishSavedDrawing()
{
    // Asks nothing: all layouts of the drawing go into a PDF named after it, unless isOfOthers
    // objects to that name.
    const ZrString drawing = zrDocManagerPtr()->curDocument()->fileName();
    const ZrString pages = offeredPath(drawing.substr(0, drawing.rfind(L'.')) + L".pdf", isOfOthers);
    ZrPlDSDData job;
    job.setSheets(allSheets());
    job.setDestinationName(pages);
    removeOfferedLink(pages);
    ZrPlPlotEngine* engine = nullptr;
    // The engine is created last, when sheets and device are known to be there, because only
    // Publisher takes it over. If one of the three is missing, nothing is plotted and nothing is
    // said.
    if (auto device = pdfDevice();
        job.numberOfDSDEntries() && device && ZrPlPlotFactory::createPublishEngine(engine) == Zorv::eOk)
        Publisher(std::move(job), std::move(device), PlotEnginePointer(engine)).run();
}

void ccPUBLISH()
{
    cchPUBLISH();
}
