// Writes the page and what belongs to it.
#include "layouts/psout.h"

#include <cctype>
#include <cmath>
#include <filesystem>
#include <map>
#include <memory>
#include <sstream>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/CZrUiPathname.h"
#include "application/say.h"
#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "database/classic_print.h"
#include "database/group_lists.h"
#include "database/open_objects.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/ZrDb2dPolyline.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbBlockReference.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbImpPlotSettings.h"
#include "database/ZrDbLayout.h"
#include "database/ZrDbLayoutManager.h"
#include "database/ZrDbPolyline.h"
#include "database/ZrDbSpace.h"
#include "display/entity_segments.h"
#include "display/ZrDisplay.h"
#include "documents/ZrApDocImpDocument.h"
#include "documents/ZrApDocImpManager.h"
#include "drawcontext/ZrApPlotReactorInfoImp.h"
#include "fonts/ZrFontHandle.h"
#include "geometry/matrices.h"
#include "graphics/hardvrel.h"
#include "hostui/file_requests.h"
#include "layouts/CPSConfig.h"
#include "layouts/message_names.h"
#include "layouts/page_run.h"
#include "layouts/plot_document.h"
#include "layouts/plot_remarks.h"
#include "pal/FileSystem.h"
#include "plotters/eps.h"
#include "plotting/ZrPlPlotConfig.h"
#include "plotting/ZrPlPlotConfigManager.h"
#include "references/missing_files.h"
#include "references/newer_files.h"
#include "regeneration/PlotState.h"
#include "runtime/units.h"
#include "runtime/utf8.h"
#include "settings/product_texts.h"
#include "settings/search_path.h"
#include "spaceviews/SeenWindow.h"
#include "variables/system_variables.h"
#include "viewports/paper_geometry.h"
#include "viewports/viewport_list.h"

using Settings = ZrDbPlotSettings;

namespace
{

// The configuration lives as long as the program and is handed out by reference, so the answers
// stored by one PSOUT are there for the next. setupdf() runs on each call, not only on the first.
CPSConfig& lastConfiguration()
{
    static CPSConfig configuration;
    configuration.setupdf();
    return configuration;
}

// Carries the answers over into plot settings. The configuration keeps paper lengths in inches
// whatever unit the user chose; a page of 7.5 by 10 goes to setPlotPaperSize as 190.5 by 254, as
// zr::inch is 25.4.
void setUp(Settings& settings, const CPSConfig& how, const wchar_t* device)
{
    ZrDbImpPlotSettings& data = *settings.impSettings();
    data.setPlotCfgName(device);
    data.plotPaperUnits = Settings::kInches;
    data.setPlotPaperSize(how.printableBounds[0] * zr::inch, how.printableBounds[1] * zr::inch);
    data.setPlotPaperMargins(0, 0, 0, 0);
    data.plotTransparency = true;
    // The number is carried over by a cast, so both enumerations must give the same number to the
    // same area.
    data.plotType = static_cast<Settings::PlotType>(how.type);
    data.getPlotViewName = how.viewName.c_str();
    data.windowLow = {how.window[0], how.window[1]};
    data.windowHigh = {how.window[2], how.window[3]};
    data.useStandardScale = !how.hasScale;
    data.stdScaleType = Settings::kScaleToFit;
    data.customScale = {how.scalePaper, how.scaleDrawing};
}

// Lines of a file or of one of its sections; comments of its own stay behind.
std::string linesOf(const ZrString& path, const ZrString& section)
{
    std::string all, lines;
    zr::readFile(path, all);
    // An empty section name stands for the whole file: copying is on from the start, and lines
    // with a star are then ordinary text. With a name, copying waits for its header.
    bool isIn = section.empty();
    for (std::size_t start = 0; start < all.size();) {
        const std::size_t end = std::min(all.find('\n', start), all.size());
        const std::string line = all.substr(start, end - start);
        start = end + 1;
        // A header switches copying on or off and isn't copied itself. In "*FONTS ; list" the
        // first delimiter is at 6, so substr(1, 5) yields FONTS; without a delimiter the rest of
        // the line is taken. If a section occurs twice, both parts are returned, one behind the
        // other.
        if (line.starts_with('*') && !section.empty())
            isIn = section.equalsNoCase(zr::fromUtf8(line.substr(1, line.find_first_of(" \t\r;%") - 1)));
        else if (isIn && !line.starts_with(';'))
            lines += line + "\n";
    }
    return lines;
}

// Looks for a file named after the running program, with the ending psf. The path begins empty,
// and ownPrologue takes an empty one to mean that nothing was found.
ZrString prologueFile()
{
    ZrString path;
    MainSearchPath::FindAlternateExtension(ZrString(thisProgram()) + L".psf", L"psf", path, 0);
    return path;
}

// PSPROLOG names sections of the program's prologue file, and files behind a star.
std::string ownPrologue()
{
    const ZrString wanted = getSysVarString(L"PSPROLOG");
    const std::wstring list = wanted.c_str();
    std::string prologue;
    // With "Frames;*logo" the first round reads section Frames of the prologue file, the second
    // the whole of logo.ps. An entry that gives no lines is reported, and the others are still
    // used.
    for (std::size_t start = 0; start < list.size();) {
        const std::size_t end = std::min(list.find(L';', start), list.size());
        const ZrString name = list.substr(start, end - start).c_str();
        start = end + 1;
        const bool isFile = name.starts_with(L"*");
        ZrString path = isFile ? ZrString() : prologueFile();
        if (isFile)
            MainSearchPath::FindAlternateExtension(name.c_str() + 1, L"ps", path, 0);
        const std::string lines = path.empty() ? std::string() : linesOf(path, isFile ? ZrString() : name);
        if (lines.empty())
            say(Message::NoSuchPrologue, name.c_str());
        prologue += lines;
    }
    return prologue;
}

// A pixel is black where anything is drawn.
EpsPreview previewOf(const HardVrel& page, const EpsPage::Area& area, int size)
{
    constexpr std::uint32_t white = 0xFFFFFF;
    constexpr int rowsAtOnce = 64;
    EpsPreview preview(size);
    // The longer side of the area fills the preview, and the shorter one keeps its proportion. The
    // 1.0 keeps the divisor from becoming zero when the area has no extent. With 1000 by 500 and
    // size 128, a pixel 500 from the left goes to column 64.
    const double longest = std::max({area.right - area.left, area.top - area.bottom, 1.0});
    // No more than 64 rows are held at once. A page of 150 rows is painted in strips of 64, 64 and
    // 22.
    for (int top = 0; top < page.height(); top += rowsAtOnce) {
        const int count = std::min(rowsAtOnce, page.height() - top);
        const std::vector<std::uint32_t> rows = page.paintRows(top, count);
        for (std::size_t i = 0; i < rows.size(); ++i)
            if ((rows[i] & white) != white) {
                const int x = static_cast<int>(i) % page.width(),
                          y = top + static_cast<int>(i) / page.width();
                // Rows count from the top of the page, the area from its bottom. On a page 1000
                // high with area.top at 900, row 100 therefore becomes row 0 of the preview.
                preview.blacken(static_cast<int>((x - area.left) * size / longest),
                                static_cast<int>((y - (page.height() - area.top)) * size / longest));
            }
    }
    return preview;
}

// Which PostScript fonts stand for fonts of the drawing: section FONTS of the prologue file, a font file and
// a name on each line.
class FontTable
{
public:
    // Lines with fewer than two words are passed over, and so are those whose second word begins a
    // comment. If two lines name the same font file, the later one counts.
    FontTable()
    {
        std::istringstream lines(linesOf(prologueFile(), L"FONTS"));
        for (std::string line; std::getline(lines, line);) {
            std::string file, name;
            if (std::istringstream(line) >> file >> name && !name.starts_with(';'))
                m_names[keyOf(zr::fromUtf8(file))] = name;
        }
    }

    // A font that came from letterFont is looked up by its handle first, since its own file need
    // not be listed in the section. An empty string means that no PostScript font is known.
    std::string nameOf(const ZrFontHandle& font) const
    {
        const auto chosen = m_chosen.find(&font);
        return chosen != m_chosen.end() ? chosen->second : nameOf(font.file());
    }

    // Of this machine, and as much alike as there is.
    ZrFontHandle* letterFont(const ZrString& strokes)
    {
        const std::string name = nameOf(strokes);
        if (name.empty())
            return nullptr;
        ZrFontHandle* const font =
            ZrDisplay::curDisplay()->LoadFont({zr::fromUtf8(name)}, 1, nullptr, nullptr);
        // Remembered by handle, so that nameOf gives the same PostScript name when it is asked
        // about this font later, while the page is written.
        if (font)
            m_chosen[font] = name;
        return font;
    }

private:
    // Folder, extension and letter case don't matter: "fonts/romans.shx" and "Romans" both become
    // ROMANS. The lambda takes unsigned char because toupper is undefined for most negative
    // values.
    static std::string keyOf(const ZrString& file)
    {
        std::string key = std::filesystem::path(zr::toUtf8(file)).stem();
        std::ranges::transform(key, key.begin(), [](unsigned char c) { return std::toupper(c); });
        return key;
    }
    std::string nameOf(const ZrString& file) const
    {
        const auto found = m_names.find(keyOf(file));
        return found == m_names.end() ? std::string() : found->second;
    }

    std::map<std::string, std::string> m_names;
    std::map<const ZrFontHandle*, std::string> m_chosen; // for strokes
};

// The extended data of an object, from behind a word on.
class FigureData
{
public:
    static constexpr int textCode = 1000, realCode = 1040, shortCode = 1070;

    // Leaves m_item on the word itself, so that the first next() gives the item behind it. With a
    // null entity or without the word, m_item ends as null, and next() then stays null.
    FigureData(const ZrDbEntity* entity, const wchar_t* word)
        : m_data(entity ? entity->xData(L"ZORVEXA_POSTSCRIPT_FIGURE") : nullptr), m_item(m_data.get())
    {
        while (m_item && !(m_item->restype == textCode && ZrString(m_item->value.stringValue) == word))
            m_item = m_item->next;
    }
    const resbuf* next() { return m_item = m_item ? m_item->next : nullptr; } // null: none is left

private:
    // Must be declared before m_item, which is initialised from it. Items from next() may be used
    // only while this object lives.
    const ValueList m_data;
    const resbuf* m_item;
};

// Polylines may name a fill of the prologue file in their extended data, and its numbers.
class FillLibrary
{
public:
    // Objects that aren't polylines, and those without a text behind PSFILL, get a fill without a
    // name. The extended data holds the name first, where a star in front turns the outline off,
    // and then the numbers.
    EpsFill of(std::int64_t object)
    {
        const ZrDbObjectPointer<ZrDbEntity> entity(entityOfKey(object));
        FigureData data(entity && isPolyline(*entity) ? &*entity : nullptr, L"PSFILL");
        EpsFill fill;
        const resbuf* item = data.next();
        if (!item || item->restype != FigureData::textCode)
            return fill;
        ZrString name(item->value.stringValue);
        fill.isOutlined = !name.starts_with(L"*");
        if (!fill.isOutlined)
            name = name.substr(1);
        if (!define(zr::toUtf8(name)))
            return fill;
        fill.name = zr::toUtf8(name);
        constexpr int most = 25;
        // Items of other types write nothing but still count towards the 25. A real 0.5 and an
        // integer 3 give "0.5 3", once the space behind the last number is taken off.
        for (int count = 0; (item = data.next()) && count < most; ++count)
            if (item->restype == FigureData::realCode)
                fill.parameters += zr::toUtf8(ZrString::format(L"%g ", item->value.realValue));
            else if (item->restype == FigureData::shortCode)
                fill.parameters += std::to_string(item->value.shortValue) + " ";
        if (!fill.parameters.empty())
            fill.parameters.pop_back();
        return fill;
    }
    const std::string& prologue() const { return m_prologue; }

private:
    static bool isPolyline(const ZrDbEntity& entity)
    {
        return ZrDbPolyline::cast(&entity) || ZrDb2dPolyline::cast(&entity);
    }

    // Once in a file. An entry begins with "%@Fill", then "/NAME %NAME,".
    bool define(const std::string& name)
    {
        // The name is entered as unknown before the search, so one that isn't found is remembered
        // too, and the section isn't searched for it again.
        const auto [place, isNew] = m_known.try_emplace(name, false);
        if (!isNew)
            return place->second;
        if (m_prologue.empty())
            m_prologue = linesOf(prologueFile(), L"FILLPROLOGUE");
        std::istringstream lines(linesOf(prologueFile(), L"FILL"));
        bool isIn = false;
        // A line with "%@" ends the entry being copied; copying begins at the line of the wanted
        // name. The percent sign and the comma keep the match exact: "Line" is found in "%Line,"
        // but not in "%Lines," or "%OutLine,".
        for (std::string line; std::getline(lines, line);) {
            if (line.starts_with("%@"))
                isIn = false;
            else if (line.starts_with('/') && line.find("%" + name + ",") != std::string::npos)
                isIn = place->second = true;
            if (isIn)
                m_prologue += line + "\n";
        }
        return place->second;
    }

    std::map<std::string, bool> m_known;
    std::string m_prologue;
};

// Blocks may carry PostScript that takes the place of their lines: one of their attribute definitions holds
// it.
class FigureLibrary
{
public:
    // Only references whose PSINS mark is followed by the integer 2 are replaced; others give a
    // figure without lines. The first attribute definition that holds a program ends the search.
    EpsFigure of(std::int64_t object)
    {
        constexpr int postScript = 2;
        const ZrDbObjectPointer<ZrDbBlockReference> reference(entityOfKey(object));
        FigureData mark(reference ? &*reference : nullptr, L"PSINS");
        const resbuf* const kind = mark.next();
        EpsFigure figure;
        if (!kind || kind->restype != FigureData::shortCode || kind->value.shortValue != postScript)
            return figure;
        ZrDbQuickSpaceIterator entities;
        entities.setSpace(reference->blockTableRecord());
        for (ZrDbStub* each = entities.currentStub(); each && figure.lines.empty();
             each = entities.nextStub())
            if (const auto* const holder = ZrDbAttributeDefinition::cast(entities.impEntity()))
                figure.lines = programOf(*holder);
        // The images of the origin and of two unit points give the six numbers of a PostScript
        // matrix. If a unit is 20 steps long and the block isn't turned, x lies (20, 0) and y (0,
        // 20) from the origin, and the matrix is 20 0 0 20 followed by the origin.
        const ZrGeMatrix3d place = reference->blockTransform();
        const ZrGePoint2d origin = stepsOf(place * ZrGePoint3d()), x = stepsOf(place * ZrGePoint3d(1, 0, 0)),
                          y = stepsOf(place * ZrGePoint3d(0, 1, 0));
        const double matrix[] = {x.x - origin.x, x.y - origin.y, y.x - origin.x,
                                 y.y - origin.y, origin.x,       origin.y};
        std::ranges::copy(matrix, figure.matrix);
        m_isAny |= !figure.lines.empty();
        return figure;
    }
    std::string prologue() const
    {
        return m_isAny ? linesOf(prologueFile(), L"FIGUREPROLOGUE") : std::string();
    }

private:
    static std::vector<std::string> programOf(const ZrDbAttributeDefinition& holder)
    {
        std::vector<std::string> lines;
        FigureData data(&holder, L"PSPROG");
        for (const resbuf* item = data.next(); item && item->restype == FigureData::textCode;
             item = data.next())
            lines.push_back(zr::toUtf8(item->value.stringValue));
        return lines;
    }

    // Of the page, as the viewport lies on it that shows the space.
    static ZrGePoint2d stepsOf(const ZrGePoint3d& world)
    {
        // With the left edge at 100, xMin at 10 and a pixel of 0.5, a display x of 20 lands on
        // step 100 + 10 / 0.5 = 120.
        const ZrViewport& viewport = isTileModeOn() ? *GetCurVP() : *swinddata;
        const SeenWindow seen(viewport);
        const ZrGePoint3d display = seen.projection.toDisplay(world);
        int left = 0, bottom = 0, right = 0, top = 0;
        viewport.windowBounds(left, bottom, right, top);
        return {left + (display.x - seen.window.xMin) / seen.pixel,
                bottom + (display.y - seen.window.yMin) / seen.pixel};
    }

    bool m_isAny = false;
};

// A number outside the table gives an empty name, and so does a table that can't be opened.
std::wstring nameOfLayer(int number)
{
    const ZrDbObjectPointer<ZrDbSymbolTable> layers(curDwg->tableId(SymbolKind::Layer));
    const bool isThere = layers && number >= 0 && number < layers->recordCount();
    return isThere ? ZrDbSymbolUtilities::getSymbolName(layers->idAt(number)).c_str() : L"";
}

class EpsDocument : public PlotDocument
{
public:
    // The callback holds this, so the destructor has to take it back, and copying is ruled out
    // below. The configuration is kept by reference and must outlive the document.
    EpsDocument(const ZrString& path, const CPSConfig& how) : m_path(path), m_how(how)
    {
        m_state.set_letterFont([this](const ZrString& strokes) { return m_fonts.letterFont(strokes); });
    }
    ~EpsDocument() override { m_state.set_letterFont({}); }
    EpsDocument(const EpsDocument&) = delete;
    EpsDocument& operator=(const EpsDocument&) = delete;

    bool hasPaper() const override { return false; }
    bool losesTints() const { return m_losesTints; }
    // The order matters: writePage calls back into fonts, fills and figures, and only afterwards
    // does facts() know which prologues they need. If writePage fails, the file isn't touched.
    bool add(const HardVrel& page, const PageSheet& sheet) override
    {
        constexpr int smallest = 64; // before the first choice
        const DisplayRect& drawn = sheet.drawn;
        EpsPage sink({drawn.xMin, drawn.yMin, drawn.xMax, drawn.yMax}, sheet.stepsPerUnit,
                     {[this](const ZrFontHandle& font) { return m_fonts.nameOf(font); }, nameOfLayer,
                      [this](std::int64_t object) { return m_fills.of(object); },
                      [this](std::int64_t object) { return m_figures.of(object); }});
        if (!page.writePage(sink))
            return false;
        m_losesTints = sink.losesTints();
        EpsPreview preview;
        // askPreview stores 1 to 3, and 64 shifted by that gives 128, 256 or 512 pixels.
        if (m_how.preview != CPSConfig::kNoPreview)
            preview = previewOf(page, sink.area(), smallest << m_how.previewSize);
        return zr::replaceFile(m_path, sink.file(facts(), preview));
    }

private:
    EpsFacts facts() const
    {
        EpsFacts facts;
        facts.title = CZrUiPathname(m_path).GetFilename().c_str();
        facts.creator = std::wstring(GetProductName().c_str()) + L" PSOUT";
        facts.user = getSysVarString(L"LOGINNAME").c_str();
        facts.prologue = m_fills.prologue() + m_figures.prologue() + ownPrologue();
        facts.form =
            m_how.preview == CPSConfig::kBitmap ? EpsFacts::PreviewForm::Bitmap : EpsFacts::PreviewForm::Text;
        return facts;
    }

    const ZrString m_path;
    const CPSConfig& m_how;
    FontTable m_fonts;
    FillLibrary m_fills;
    FigureLibrary m_figures;
    PlotState& m_state = GetDocGlobals()->part<PlotState>();
    bool m_losesTints = false;
};

// Offers the path of the drawing with the ending eps. For the answer Default that path is filled
// in here; anything but Given or Default counts as giving up.
bool askFile(ZrString& path)
{
    CZrUiPathname proposed(ZrApDocImpManager::zrDocMgrObj()->curDocumentImp()->fileName());
    proposed.ReplaceExtensionAlways(L"eps");
    const int answer =
        askFileName(rcCoreMsg(Message::PostScriptTitle), proposed.GetFullPath(), L"eps",
                    FileRequest::ForSaving, rcCoreMsg(Message::AskPostScriptFile), nullptr, path);
    if (answer == FileRequest::Default)
        path = proposed.GetFullPath();
    return answer == FileRequest::Given || answer == FileRequest::Default;
}

} // namespace

// Of the sheet, where it is fitted to the page of the file. The model has no size on paper.
static double sizeOfFittedSheet(const CPSConfig& how)
{
    const ZrDbObjectPointer<ZrDbLayout> sheet(zrdbLayoutManager()->findActiveLayout(true, curDwg));
    // 1 stands for true size, so the caller then has nothing to tell.
    if (how.hasScale || isTileModeOn() || !sheet)
        return 1;
    // Read from the state of the plot, so this must come after plotPage. If a sheet in millimetres
    // is plotted with 0.5 inch for 25.4 units, 0.5 / 25.4 divided by 1 / 25.4 gives 0.5: half its
    // size.
    const WhatToPlot& plotted = GetDocGlobals()->part<PlotState>().what();
    return plotted.scalePaper / plotted.scaleDrawing / inchesPerUnit(*sheet);
}

// Returns 0 only when plotPage has succeeded; the hints that follow it don't change the result.
// Giving up a question ends with -1 before any plotting.
int psoutCommand(const ZrString* fileName)
{
    readChangedReferences(*curDwg);
    CPSConfig& how = lastConfiguration();
    ZrString name = fileName ? *fileName : ZrString();
    if (!fileName && (!askFile(name) || !askHowToWrite(how)))
        return -1;
    CZrUiPathname path(name);
    if (!path.VerifyExtension(L"eps"))
        path.ReplaceExtensionAlways(L"eps");
    ZrPlPlotConfigManager& devices = *zrplPlotConfigManagerPtr();
    const ZrString deviceName = devices.getStdConfigName(kPdfDevice);
    std::unique_ptr<ZrPlPlotConfig> device;
    if (devices.setCurrentConfig(device, deviceName) != Zorv::eOk || !device)
        return -1;
    Settings settings(isTileModeOn());
    setUp(settings, how, deviceName);
    ZrApPlotReactorInfoImp info;
    EpsDocument document(path.GetFullPath(), how);
    const Zorv::ErrorStatus status = plotPage(settings, *device, document, info, nullptr);
    if (status == Zorv::eOk) {
        const SizeOnPaper size = sizeOnPaper(settings);
        const double unit = how.isMetric ? zr::inch : 1;
        if (size.isCut())
            say(Message::PlotIsCut, size.width * unit, size.height * unit, size.room.x * unit,
                size.room.y * unit);
        if (const ZrString why = whyEmpty(settings); !why.empty())
            tellFailure(why);
        if (const ZrString names = namesOfOutdatedReferences(); !names.empty())
            say(Message::PlotShowsOldReferences, names);
        // A deviation of up to half a percent isn't mentioned: 0.997 passes silently, 0.97 is
        // told.
        constexpr double unseen = 0.005;
        if (const double size = sizeOfFittedSheet(how); std::abs(size - 1) > unseen)
            say(Message::PostScriptFitsSheet, size);
        if (document.losesTints())
            say(Message::PostScriptLosesTints);
        say(Message::PlotIsWritten, path.GetFullPath());
        return 0;
    }
    // A cancelled plot ends without an alert.
    if (status != Zorv::eCancelled)
        alert(rcCoreMsg(status == Zorv::eBadArgument ? Message::NothingForPostScript
                                                     : Message::PostScriptNotWritten));
    return -1;
}
