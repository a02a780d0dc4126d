// Plots, from the typed command to the file.
#include "support/Drafting.h"

#include <algorithm>
#include <cmath>
#include <filesystem>
#include <fstream>
#include <zlib.h>

#include "imaging/image.h"
#include "runtime/utf8.h"
#include "settings/preference_block.h"

namespace
{

namespace fs = std::filesystem;

class Plots : public Drafting
{
protected:
    void SetUp() override
    {
        Drafting::SetUp();
        set(L"MEASUREMENT", 1);
    }
    void TearDown() override
    {
        fs::remove(file);
        Drafting::TearDown();
    }

    // What the page draws, in tenths of steps, 600 to the inch, from the corner of the printable area.
    std::string page() const
    {
        std::ifstream stream(file, std::ios::binary);
        const std::string pdf{std::istreambuf_iterator<char>(stream), {}};
        const auto begin = pdf.find("stream\n") + 7, end = pdf.find("\nendstream", begin);
        std::string content(4 << 20, '\0');
        uLongf size = content.size();
        if (uncompress(reinterpret_cast<Bytef*>(content.data()), &size,
                       reinterpret_cast<const Bytef*>(pdf.data()) + begin, end - begin) != Z_OK)
            return {};
        content.resize(size);
        return content;
    }
    // Lengths of all straight strokes in millimetres.
    std::vector<double> strokes() const
    {
        std::istringstream words(page());
        std::vector<double> numbers, lengths;
        double x = 0, y = 0;
        for (std::string word; words >> word;) {
            char* end = nullptr;
            const double number = std::strtod(word.c_str(), &end);
            if (!*end) {
                numbers.push_back(number);
                continue;
            }
            if (numbers.size() >= 2 && (word == "m" || word == "l")) {
                const double toX = numbers[numbers.size() - 2], toY = numbers.back();
                if (word == "l")
                    lengths.push_back(std::hypot(toX - x, toY - y) / 6000 * 25.4);
                x = toX;
                y = toY;
            }
            numbers.clear();
        }
        return lengths;
    }
    bool hasStroke(double length) const
    {
        for (const double each : strokes())
            if (std::abs(each - length) < 0.1)
                return true;
        return false;
    }

    const fs::path file = fs::temp_directory_path() / ("plot" + std::to_string(::getpid()) + ".pdf");
};

} // namespace

// Enter three times: the quick form, this layout, its settings.
TEST_F(Plots, LayoutsAreAsLargeAsOnTheirSheet)
{
    type("-LAYOUT _set Layout1\nERASE ALL \nLINE 10,10 110,10 \n");
    const double height = variable<double>(L"VIEWSIZE");
    const Imvel::Image before = picture();
    type("-PLOT\n\n\n\nDWG To PDF\n" + file.string() + "\n\n\n");
    ASSERT_TRUE(fs::exists(file)) << said();
    EXPECT_TRUE(hasStroke(100));
    EXPECT_EQ(variable<double>(L"VIEWSIZE"), height);
    EXPECT_EQ(picture(), before);
}

// Also objects that no page shows are found where they were.
TEST_F(Plots, LeaveTheWindowAsItWas)
{
    type("CIRCLE 5,5 3\n-LAYOUT _set Layout1\n-LAYER M notes\nP N notes\n\nLINE 10,10 110,10 \n"
         "ZOOM W 5,5 60,40\n");
    const Imvel::Image before = picture();
    type("-PLOT\n\n\n\nDWG To PDF\n" + file.string() + "\n\n\n");
    ASSERT_TRUE(fs::exists(file)) << said();
    EXPECT_FALSE(hasStroke(100));
    EXPECT_EQ(picture(), before);
    type("ERASE 50,10 \n");
    EXPECT_NE(picture(), before) << said();
}

TEST_F(Plots, LayersLookAsTheyDoInTheirViewport)
{
    type("-LAYER M A\n\nLINE 0,0 20,10 \n-LAYOUT _set Layout1\n");
    const auto isRed = [&] {
        fs::remove(file);
        type("-PLOT\n\n\n\nDWG To PDF\n" + file.string() + "\n\n\n");
        return page().find("1.0000 0.0000 0.0000 RG") != std::string::npos;
    };
    EXPECT_FALSE(isRed());
    type("VPLAYER C 1\nA\nA\n\n");
    EXPECT_TRUE(isRed());
}

TEST_F(Plots, TheModelFillsThePaper)
{
    type("LINE 0,0 20,10 \nLINE 0,0 20,0 \n");
    const Imvel::Image before = picture();
    type("-PLOT Y\n\nDWG To PDF\nISO A4 (210.00 x 297.00 MM)\n_M\n_L\nN\n_E\n_Fit\n_Center\n\nY\n" +
         file.string() + "\nN\nY\n");
    ASSERT_TRUE(fs::exists(file)) << said();
    EXPECT_TRUE(hasStroke(257)); // all that is printable of 297
    EXPECT_EQ(picture(), before);
}

// Its outermost lines are there, too.
TEST_F(Plots, PicturesHaveTheColoursOfTheDrawing)
{
    const fs::path png = fs::path(file).replace_extension("png");
    type("LINE 0,0 20,0 20,10 0,10 _C\nCECOLOR 1\nLINE 0,5 20,5 \n");
    type("-PLOT Y\n\nPNG\n\n_L\nN\n_E\n_Fit\n_C\n\nY\n" + png.string() + "\nN\nY\n");
    const Imvel::Image plotted = zr::readImage(png.wstring().c_str());
    fs::remove(png);
    ASSERT_EQ(plotted.width(), 1024) << said();
    ASSERT_EQ(plotted.height(), 768);
    constexpr Imvel::ImagePixel black = 0xFF000000, red = 0xFF0000FF, white = 0xFFFFFFFF;
    const auto inMiddle = [&](int x) { return plotted.row(300)[x]; };
    EXPECT_EQ(inMiddle(0), black);
    EXPECT_EQ(inMiddle(1023), black);
    EXPECT_EQ(inMiddle(500), white);
    std::vector<Imvel::ImagePixel> upwards;
    for (int y = 0; y < plotted.height(); ++y)
        if (const auto pixel = plotted.row(y)[500]; pixel != white)
            upwards.push_back(pixel);
    EXPECT_EQ(upwards, (std::vector<Imvel::ImagePixel>{black, red, black}));
}

// The same lines by tables of both kinds: of the colours of objects, and of names.
TEST_F(Plots, LookAsTheirPlotStylesSay)
{
    constexpr Imvel::ImagePixel black = 0xFF000000, red = 0xFF0000FF, grey = 0xFF4C4C4C, pink = 0xFF8080FF;
    const fs::path png = fs::path(file).replace_extension("png");
    const auto colourBy = [&](const std::string& table, const std::string& keeps = "N") {
        type("-PLOT Y\n\nPNG\n\n_L\nN\n_E\n_Fit\n_C\n" + table + "\nY\n" + png.string() + "\n" + keeps +
             "\nY\n");
        const Imvel::Image plotted = zr::readImage(png.wstring().c_str());
        fs::remove(png);
        return plotted.width() ? plotted.row(384)[500] : 0;
    };
    set(L"PSTYLEPOLICY", 1);
    newDrawing();
    type("LINE 0,0 20,0 20,10 0,10 _C\nCECOLOR 1\nLINE 0,5 20,5 \n");
    EXPECT_EQ(colourBy("?\nmonochrome.ctb"), black);
    EXPECT_TRUE(hasSaid("\"grayscale.ctb\""));
    EXPECT_EQ(colourBy("grayscale.ctb"), grey);
    EXPECT_EQ(colourBy("."), red);
    EXPECT_EQ(colourBy("monochrome.stb\n."), red) << "its styles have names";
    close();
    set(L"PSTYLEPOLICY", 0);
    newDrawing();
    type("LINE 0,0 20,0 20,10 0,10 _C\nCECOLOR 1\nLINE 0,5 20,5 \n");
    EXPECT_EQ(colourBy("monochrome.stb", "Y"), red);
    type("ERASE 10,5 \n-PLOTSTYLE _set Unheard of\nHalf\n\nLINE 0,5 20,5 \n");
    EXPECT_EQ(colourBy(""), pink);
    EXPECT_EQ(variable<std::string>(L"CPLOTSTYLE"), "Half");
    EXPECT_EQ(colourBy(".", "Y"), red);
    EXPECT_EQ(variable<std::string>(L"CPLOTSTYLE"), "ByLayer") << "nobody knows the other any more";
    close();
}

TEST_F(Plots, StandUpsideDownAndHaveWidths)
{
    type("CELWEIGHT 200\nLINE 0,0 20,0 20,10 \n");
    const auto plot = [&](const std::string& upsideDown, const std::string& widths = "Y") {
        const fs::path png = fs::path(file).replace_extension("png");
        type("-PLOT Y\n\nPNG\n\n_L\n" + upsideDown + "\n_E\n_Fit\n_C\n\n" + widths + "\n" + png.string() +
             "\nN\nY\n");
        const Imvel::Image plotted = zr::readImage(png.wstring().c_str());
        fs::remove(png);
        return plotted;
    };
    const Imvel::Image upright = plot("N"), turned = plot("Y");
    ASSERT_EQ(upright.width(), 1024) << said();
    ASSERT_EQ(turned.width(), upright.width());
    ASSERT_EQ(turned.height(), upright.height());
    for (int y = 0; y < upright.height(); ++y)
        ASSERT_TRUE(
            std::equal(upright.row(y), upright.row(y) + upright.width(),
                       std::make_reverse_iterator(turned.row(upright.height() - 1 - y) + turned.width())));

    const auto inkOf = [](const Imvel::Image& image) {
        const auto* const first = image.row(0);
        return image.width() * image.height() -
               std::count(first, first + image.width() * image.height(), 0xFFFFFFFF);
    };
    EXPECT_GT(inkOf(upright), 4 * inkOf(plot("N", "N")));
}

TEST_F(Plots, AreLogged)
{
    const PreferenceBlock before = prefs();
    const fs::path folder = fs::path(file).replace_extension();
    fs::create_directories(folder);
    prefs().PlotLogPath = zr::fromUtf8(folder.string()).c_str();
    prefs().AutomaticPlotLog = true;
    prefs().ContinuousPlotLog = false;
    type("LINE 0,0 20,10 \n-PLOT\n\n\n\nDWG To PDF\n" + file.string() + "\n\n\n");
    std::string logs;
    for (const fs::directory_entry& each : fs::directory_iterator(folder))
        if (each.path().filename().string().starts_with("Plot")) {
            std::ifstream log(each.path());
            logs.append(std::istreambuf_iterator<char>(log), {});
        }
    prefs() = before;
    fs::remove_all(folder);
    EXPECT_NE(logs.find("\"Model\""), std::string::npos) << logs;
    EXPECT_NE(logs.find(file.string()), std::string::npos);
    EXPECT_NE(logs.find("DWG To PDF.pc3"), std::string::npos);
    EXPECT_EQ(std::ranges::count(logs, '\n'), 5);
}

TEST_F(Plots, TellWhatIsWrong)
{
    type("-PLOT\n\nNowhere\n\n\nNobody's printer\nNone\n");
    const std::string said = this->said();
    EXPECT_NE(said.find("\"Nowhere\""), std::string::npos);
    EXPECT_NE(said.find("\"Nobody's printer\""), std::string::npos);
    EXPECT_NE(said.find("plots nothing"), std::string::npos);
    EXPECT_EQ(variable<int>(L"CMDACTIVE"), 0);
}
