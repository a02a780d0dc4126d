// What new drawings start from.
#include "application/CZrUiPathname.h"
#include "application/host_hooks.h"
#include "application/say.h"
#include "application/ZrApAppImp.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_print.h"
#include "database/ZrDwgFileHandle.h"
#include "documents/message_names.h"
#include "documents/ZrApDocImpDocument.h"
#include "files/exchange_files.h"
#include "files/open_questions.h"
#include "files/private/drawing_opener.h"
#include "hostui/file_requests.h"
#include "layouts/plot_style_names.h"
#include "questions/questions.h"
#include "questions/typed_names.h"
#include "requests/host_dialogs.h"
#include "settings/application_defaults.h"
#include "settings/preferences.h"
#include "settings/search_path.h"
#include "variables/system_variables.h"

namespace
{

constexpr const wchar_t* Section = L"General";
constexpr const wchar_t* LastTemplate = L"LastTemplate";

ZrString defaultTemplate(bool metric, bool namedPlotStyles, bool threeDimensional)
{
    return ZrString::format(L"zorv%s%s%s", metric ? L"iso" : L"",
                            namedPlotStyles ? L" -Named Plot Styles" : L"",
                            threeDimensional ? L"3D.dwt" : L".dwt");
}

// In the folder of templates, else along the support path.
ZrString findTemplate(const wchar_t* name)
{
    CZrUiPathname path;
    CZrUiPathname folder(GetTemplateDir());
    if (path.ParseRelative(name, &folder) == 0) {
        if (path.GetExtension().empty())
            path.AddExtensionAlways(L"dwt");
        if (path.Find().Exists())
            return path.GetFullPath();
    }
    ZrString found;
    for (const wchar_t* extension : {L"dwt", L"dwg", L"dws", L"dxf"}) {
        if (MainSearchPath::FindAlternateExtension(name, extension, found, 0))
            return found;
    }
    return {};
}

} // namespace

ZrString ZrDwgOpen::GetDefaultTemplateName(bool threeDimensional)
{
    return defaultTemplate(getSysVarInt(L"MEASUREINIT") != 0, plotStylePolicy() == 0, threeDimensional);
}

bool ZrDwgOpen::IsDefaultTemplate(const wchar_t* name, bool threeDimensional)
{
    const ZrString fileName = CZrUiPathname(name).GetFilename();
    for (const bool metric : {false, true}) {
        for (const bool named : {false, true}) {
            if (fileName.equalsNoCase(defaultTemplate(metric, named, threeDimensional)))
                return true;
        }
    }
    return false;
}

ZrString ZrDwgOpen::GetLastTemplate()
{
    const ZrString usual = quickTemplate();
    return GetRegistryProfileString(Section, LastTemplate,
                                    usual.empty() ? GetDefaultTemplateName(false) : usual, true);
}

void ZrDwgOpen::SetLastTemplate(const wchar_t* name)
{
    WriteRegistryProfileString(Section, LastTemplate, name, true);
    WriteRegistryProfileString(Section, L"NewTabPageLastTemplate", name, false);
}

void ZrDwgOpen::RemoveLastTemplate()
{
    WriteRegistryProfileString(Section, LastTemplate, nullptr, true);
}

static constexpr const wchar_t* noTemplate = L".";

bool ZrDwgOpen::hasTemplate(const ZrString& name)
{
    return name == noTemplate || !findTemplate(name).empty();
}

void ZrDwgOpen::useTemplate(const wchar_t* name)
{
    m->templateWasNamed = true;
    m->templateName.clear();
    if (ZrString(name) == noTemplate)
        return;
    m->templateName = findTemplate(name);
    if (m->templateName.empty())
        sayShortfall(Message::TemplateNotFound, name);
}

// What the user has chosen for drawings that begin without a question.
ZrString ZrDwgOpen::quickTemplate()
{
    const ZrString chosen = ZrApAppImp::theApp()->getDefaults()->GetQnewTemplate();
    return chosen.empty() ? chosen : findTemplate(chosen);
}

// No template is part of the program: an empty drawing has the same settings. So it is no news when the usual
// one is missing, unless somebody has chosen it.
ZrString ZrDwgOpen::usualTemplate()
{
    const ZrString wanted = ZrApAppImp::theApp()->getDefaults()->GetQnewTemplate(), chosen = quickTemplate();
    if (chosen.empty() && !wanted.empty())
        sayShortfall(Message::TemplateNotFound, wanted);
    return chosen.empty() ? findTemplate(GetDefaultTemplateName(false)) : chosen;
}

// Enter takes the last one again, "." none.
bool ZrDwgOpen::askTemplate()
{
    const OpeningAsks asks(*m->document);
    const ZrString usual = GetLastTemplate();
    ZrApNewDrawingDialogParams question;
    question.setDefaultTemplate(GetDefaultTemplateName(false));
    question.setPrevTemplate(usual);
    question.setExtensions(L"dwt;dwg");
    if (mayShowFileDialog(0) && ZrApHostDialogNewDrawing::instance()->showDialog(&question) == 0) {
        if (question.returnCode() != ZrApHostDialogParams::kAccepted)
            return false;
        useTemplate(question.selectedTemplate() ? question.selectedTemplate() : noTemplate);
        return true;
    }
    ZrString typed;
    if (askNameInLine({Message::AskTemplate, usual}, typed).isCancelled())
        return false;
    if (typed.empty() && IsDefaultTemplate(usual, false))
        m->templateName = findTemplate(usual);
    else
        useTemplate(typed.empty() ? usual : typed);
    return true;
}

void ZrDwgOpen::openTemplate(bool remember)
{
    if (m->templateName.empty())
        return;
    constexpr bool readOnly = true, recover = false;
    ZrDocGlobals& globals = *m->document->globals();
    DrawingInput& input = globals.part<DrawingInput>();
    const bool isOpen = input.open(m->templateName, readOnly, recover) == Zorv::eOk,
               isExchangeFile = fileModeOf(m->templateName) & ZrDwgFileHandle::kExchange;
    if (isOpen && (!isExchangeFile || hasDrawing(readExchangeFile(m->templateName)))) {
        globals.part<FileHoldsMore>() = {}; // which the new drawing doesn't write over
        EdInit::tellIfUnsaved(m->templateName);
        if (remember)
            SetLastTemplate(m->templateName);
        return;
    }
    input.close();
    sayShortfall(Message::TemplateNotReadable, m->templateName);
    m->templateName.clear();
}
