// Where plots are logged, and where they go.
#include "modules/plotting/plot_settings.h"
#include "support/Drafting.h"

#include <filesystem>
#include <fstream>
#include <sstream>

#include "pal/folders.h"
#include "plotting/message_names.h"
#include "plotting/PlotEnvironment.h"
#include "plotting/ZORV_Error_Handler.h"
#include "plotting/ZorvPlotHostAppServices.h"
#include "plotting/ZrPlPlotErrorHandler.h"
#include "runtime/utf8.h"
#include "settings/preference_block.h"
#include "variables/system_variables.h"

namespace
{

namespace fs = std::filesystem;

// Reads the bytes through the stream buffer, blanks and line ends included. A file that can't be
// opened gives an empty string, so a log that isn't there fails the comparison and doesn't throw.
std::string contents(const fs::path& file)
{
    std::ifstream text(file);
    return {std::istreambuf_iterator<char>(text), {}};
}

// Gives each test a folder of its own for its logs, points PlotLogPath there, and puts the user's
// preferences back afterwards.
class PlotLogs : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        fs::create_directories(folder);
        prefs().PlotLogPath = zr::fromUtf8(folder.string()).c_str();
    }
    void TearDown() override
    {
        // The preferences are restored before the folder goes, so that PlotLogPath doesn't name a
        // folder that is no longer there.
        prefs() = before;
        fs::remove_all(folder);
        Drafting::TearDown();
    }
    // Plays one whole job: asks for a name, writes two head rows and one line of content, and
    // hands the file back to the services. The returned path may no longer exist by then; that
    // depends on AutomaticPlotLog, which the tests switch.
    fs::path writeJob(const char* line)
    {
        const ZrString name = services->generateLogFileName();
        const fs::path file = zr::toUtf8(name);
        // The unnamed stream is closed at the end of this statement. The bytes must be in the file
        // before postProcessLogFileName looks at it.
        std::ofstream(file) << "VR\nHD\n" << line << '\n';
        services->postProcessLogFileName(name);
        return file;
    }

    // Copied while the fixture is constructed, thus before SetUp changes PlotLogPath.
    const PreferenceBlock before = prefs();
    // The process id keeps test runs apart that go on at the same time.
    const fs::path folder = fs::temp_directory_path() / ("plotlogs" + std::to_string(::getpid()));
    // Held by a pointer so that a test can end the services early and see what their destructor
    // leaves behind.
    std::unique_ptr<ZorvPlotHostAppServices> services = std::make_unique<ZorvPlotHostAppServices>();
};

} // namespace

TEST_F(PlotLogs, JobsAreJoined)
{
    prefs().AutomaticPlotLog = prefs().ContinuousPlotLog = true;
    // The two are initialised from left to right, so "one" is written before "two". Names made
    // from the time alone would be equal here.
    const fs::path first = writeJob("one"), second = writeJob("two"); // within one second
    EXPECT_NE(first, second);
    EXPECT_FALSE(fs::exists(first));
    const fs::path session = zr::toUtf8(services->sessionLogFileName());
    // Each job wrote its own VR and HD rows, but the joined log has them once, at its top.
    EXPECT_EQ(contents(session), "VR\nHD\none\ntwo\n");
    EXPECT_EQ(contents(folder / "PlotAndPublishLog.CSV"), "VR\nHD\none\ntwo\n");

    // AutomaticPlotLog alone decides here whether the file of a job stays. The session log takes
    // in the job either way, which is why "three" and "four" both turn up in it.
    prefs().ContinuousPlotLog = false;
    EXPECT_TRUE(fs::exists(writeJob("three"))); // the user keeps one for each job
    prefs().AutomaticPlotLog = false;
    EXPECT_FALSE(fs::exists(writeJob("four")));
    EXPECT_EQ(contents(session), "VR\nHD\none\ntwo\nthree\nfour\n");
    // The session log lives as long as the services do.
    services.reset();
    EXPECT_FALSE(fs::exists(session));
}

// Rows of 19 fields, and behind them what was said.
TEST_F(PlotLogs, JobsTellOfEachSheet)
{
    const fs::path file = folder / "job.CSV";
    const CTime now = CTime::GetCurrentTime();
    ZorvPlotFileLogger log;
    EXPECT_EQ(log.startJob(L"", 7, L"me", L"mine", L"", now), Zorv::eNoAccess); // no file yet
    // Starts a job on the same file and lets the caller fill and end it. The name has to be set
    // each time, because a finished job uses it up.
    const auto run = [&](const std::function<void()>& sheets) {
        EXPECT_EQ(log.setLogFileName(zr::fromUtf8(file.string())), Zorv::eOk);
        EXPECT_EQ(log.startJob(L"Job", 7, L"me", L"mine", L"", now), Zorv::eOk);
        sheets();
    };
    // Leaves the sheet open on purpose: the caller picks endSheet or endSheetOnError, and the
    // result of the job depends on that choice.
    const auto sheet = [&](const wchar_t* name, const std::function<void()>& happens) {
        log.startSheet();
        log.setSheetSheetName(name);
        happens();
    };

    run([&] {
        // Said before there is a sheet, so it is kept and comes out in the row of the first one,
        // ahead of that sheet's own warning.
        log.logWarning(L"early");
        sheet(L"A", [&] { log.logWarning(L"two\nlines"); });
        log.endSheet();
        log.endJob(now);
    });
    std::istringstream rows(contents(file));
    std::vector<std::string> lines;
    for (std::string line; std::getline(rows, line);)
        lines.push_back(line);
    ASSERT_EQ(lines.size(), 5u);
    // Counts pairs of quotation marks, which is right as long as no field has such a mark inside
    // it.
    const auto fields = [](const std::string& line) {
        return (std::count(line.begin(), line.end(), '"')) / 2;
    };
    EXPECT_EQ(fields(lines[0]), 19);
    EXPECT_EQ(fields(lines[2]), 19);
    // 19 fixed fields and one more for each of the two warnings.
    EXPECT_EQ(fields(lines[3]), 21);
    // The line break in "two\nlines" has become a blank. Otherwise one message would split its row
    // in two.
    EXPECT_NE(lines[3].find("\"Plotted with warnings\",\"WARNING: early \",\"WARNING: two lines \""),
              std::string::npos);
    // The last row closes the job and repeats the number 7 that startJob was given.
    EXPECT_TRUE(lines[4].starts_with("\"JF\",\"7\""));
    EXPECT_NE(lines[4].find("\"Completed with warnings\""), std::string::npos);
    EXPECT_EQ(log.startJob(L"", 8, L"me", L"mine", L"", now), Zorv::eNoAccess); // its file is done

    // How a job ends that broke off.
    const struct {
        bool fails;
        const char* result;
    } cases[] = {{false, "\"Completed with errors\""}, {true, "\"Failed\""}};
    // With fails false, sheet A is plotted and B is not, so the job is completed with errors. With
    // fails true no sheet gets through and the job has failed.
    for (const auto& [fails, result] : cases) {
        run([&] {
            sheet(L"A", [] {});
            fails ? log.endSheetOnError() : log.endSheet();
            sheet(L"B", [&] { log.logError(L"no ink"); });
            log.endSheetOnError();
            log.endJobOnError(now);
        });
        EXPECT_NE(contents(file).find(result), std::string::npos) << result;
    }
    EXPECT_EQ(zrplSetExtraLogger(&log), Zorv::eOk);
    EXPECT_EQ(zrplSetExtraLogger(&log), Zorv::eAlreadyDone);
    // Takes the logger out again. It is a local object, and its address must not stay registered
    // when the test returns.
    EXPECT_EQ(zrplSetExtraLogger(nullptr), Zorv::eOk);
}

TEST_F(PlotLogs, DeviceErrorsAreLoggedWhateverTheUserSees)
{
    const fs::path log = folder / "hardcopy.log";
    ZORV_Error_Handler errors;
    errors.set_log_handle(zr::fromUtf8(log.string()).c_str());
    errors.set_log_mode(true);
    errors.info_message(L"shown");
    // Quiet mode holds back what the user sees, not what goes to the log: "unseen" is looked for
    // in both places.
    errors.set_quiet_mode(true);
    errors.info_message(L"unseen");
    // The text in the braces is put into the message, so the log reads "printer: Fax".
    errors.error(0, Message::PrinterUnknown, {"", L"Fax"});
    const std::string told = said();
    EXPECT_NE(told.find("shown"), told.npos);
    EXPECT_EQ(told.find("unseen"), told.npos);
    EXPECT_NE(contents(log).find("unseen"), std::string::npos);
    EXPECT_NE(contents(log).find("printer: Fax"), std::string::npos);
}

TEST_F(PlotLogs, ProgramsHearOfDeviceErrorsFirst)
{
    // Keeps the last text it was told, so a later message would overwrite an earlier one.
    struct Handler : ZrPlPlotErrorHandler {
        int report(Severity severity, const wchar_t* text) override
        {
            heard = text;
            // An error is answered with 1, which comes back from devices.error, and the user isn't
            // told. Anything else goes on to the base class and is shown.
            return severity == MR_Exception::Error ? 1 : ZrPlPlotErrorHandler::report(severity, text);
        }
        ZrString heard;
    } first, second;
    MR_Error_Handler& devices = *get_plot_environment()->error_handler();
    {
        // One handler can be installed at a time. The order of the two counts: the first gets the
        // place, the second is refused.
        const ZrPlPlotErrorHandlerLock lock(first), refused(second);
        EXPECT_TRUE(lock.status());
        EXPECT_FALSE(refused.status());
        EXPECT_EQ(devices.error(0, 2210, {"", L"Fax"}), 1);
        EXPECT_FALSE(hasSaid("Fax"));
        devices.info(0, 2210, {"", L"Pen"});
        EXPECT_TRUE(hasSaid("Pen"));
    }
    // The lock ended with the block above. Had "Ink" still reached the first handler, it would
    // have replaced "Pen" in heard.
    devices.info(0, 2210, {"", L"Ink"});
    EXPECT_NE(first.heard.find(L"Pen"), ZrString::npos);
    EXPECT_TRUE(second.heard.empty());
}

TEST_F(PlotLogs, PlotsGoToTheUsersDocumentsUnlessNamed)
{
    EXPECT_EQ(services->plotToFileLocation(), getMyDocumentsPath());
    setSysVarString(L"PlotToFilePath", L"/plots");
    EXPECT_EQ(services->plotToFileLocation(), ZrString(L"/plots"));
    // An empty path counts as none, and the documents folder is used again.
    setSysVarString(L"PlotToFilePath", L"");
    EXPECT_EQ(services->plotToFileLocation(), getMyDocumentsPath());

    set(L"PLQUIET", 1);
    EXPECT_TRUE(get_plot_environment()->error_handler()->get_quiet_mode());
    set(L"PLQUIET", 0);
    EXPECT_FALSE(get_plot_environment()->error_handler()->get_quiet_mode());
}
