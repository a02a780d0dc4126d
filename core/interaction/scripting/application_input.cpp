#include "scripting/application_input.h"

#include <algorithm>
#include <limits>

#include "application/ZrDocGlobals.h"
#include "base/old_globals.h"
#include "base/result_buffers.h"
#include "base/snap_records.h"
#include "coordinates/CDig.h"
#include "database/local_points.h"
#include "display/display_services.h"
#include "documents/DocumentActivity.h"
#include "documents/DocumentCommands.h"
#include "dragging/DragPause.h"
#include "input/CZrGetUserInput.h"
#include "input/InputState.h"
#include "input/snap_data.h"
#include "input/ZrEdJigInputHelper.h"
#include "notices/ZrEditorImp.h"
#include "requests/DocumentInput.h"
#include "requests/keyword_text.h"
#include "requests/last_point.h"
#include "requests/meant_places.h"
#include "requests/prompts.h"
#include "requests/typed_text.h"
#include "requests/ZrEdImpInputPointManager.h"
#include "scripting/module_functions.h"
#include "scripting/private/input_requests.h"
#include "scripting/seen_changes.h"
#include "snapping/mode_words.h"
#include "snapping/object_snap.h"
#include "throat/command_state.h"
#include "throat/list_errors.h"
#include "throat/list_evaluator.h"
#include "variables/system_variables.h"

namespace
{
struct LastText { // that a request didn't return itself
    ZrString text;
};

constexpr struct {
    int rule;
    unsigned sets, clears, extended = 0;
} rules[] = {{InputRule::NotNull, 0, InputControl::AllowNull},
             {InputRule::NotZero, InputControl::NotZero, 0},
             {InputRule::NotNegative, InputControl::NotNegative, 0},
             {InputRule::BeyondLimits, InputControl::NoLimitsCheck, 0},
             {InputRule::TwoDimensional, InputControl::TwoDimensional, 0},
             {InputRule::AnyText, InputControl::ArbitraryText, 0},
             {InputRule::NoObjectSnap, InputControl::NoObjectSnap, 0},
             {InputRule::NumberIsDistance, 0, 0, InputExtended::NumberIsDistance},
             {InputRule::DynamicUcs, 0, 0, InputExtended::DynamicUcs},
             {InputRule::NoZAngles, 0, 0, InputExtended::NoZAngles},
             {InputRule::NumberIsAnswer, 0, 0, InputExtended::NumberIsAnswer}};

bool canAsk()
{
    const ZrEditorImp* const editor = ZrEditorImp::zrEditorObj();
    return editor && editor->isEditorReady() && GetDocGlobals();
}

// The keyword's name in all languages, behind the underscore.
ZrString keywordAt(const ZrString& list, int number)
{
    const std::size_t underscore = list.find(L'_');
    const ZrString names = underscore == ZrString::npos ? list : list.substr(underscore + 1);
    ZrString name;
    for (int position = 0; number > 0 && position >= 0; --number)
        name = names.tokenize(L" ,", position);
    return name;
}

} // namespace

// While a list program runs for the host, nobody is there to answer it.
static bool isAnybodyThere()
{
    if (isEvaluatingForHost())
        failed(ListError::NobodyToAsk);
    return !isEvaluatingForHost();
}

bool mayAsk()
{
    return isAnybodyThere() && canAsk();
}

PendingRequest beginRequest()
{
    zr::showChanges();
    return std::exchange(GetDocGlobals()->part<PendingRequest>(), {});
}

int listAnswer(int status, const ZrString& keywords)
{
    switch (status) {
    case UDStatus::Value: return ListStatus::Normal;
    case UDStatus::Null: return ListStatus::None;
    case UDStatus::Cancelled: return ListStatus::Cancelled;
    case UDStatus::DeviceEvent: return ListStatus::Interrupted;
    case UDStatus::Text: keepInputText(tbfr); return ListStatus::Keyword;
    default: break;
    }
    if (status < 1)
        return ListStatus::Error;
    keepInputText(keywordAt(keywords, status));
    return ListStatus::Keyword;
}

namespace
{
upacket lastPacket;

// What the user was asked before is still asked afterwards.
class OuterPrompts
{
public:
    OuterPrompts()
    {
        if (const DocumentInput* const input = documentInput()) {
            m_main = input->mainPrompt;
            m_secondary = input->secondaryPrompt;
        }
    }
    ~OuterPrompts()
    {
        if (DocumentInput* const input = documentInput()) {
            input->mainPrompt = m_main;
            input->secondaryPrompt = m_secondary;
        }
    }
    OuterPrompts(const OuterPrompts&) = delete;
    OuterPrompts& operator=(const OuterPrompts&) = delete;

private:
    ZrString m_main, m_secondary;
};

// Whoever asked before, and hasn't got his answer yet, finds everything as he left it.
class Request
{
public:
    Request(const wchar_t* text, const double* base, unsigned more = 0)
        : m_pending(beginRequest()), m_lastPoint(lastInputPoint()),
          m_bandWasDashed(documentInput()->bandIsDashed), m_waitedForEnter(documentInput()->waitForEnter),
          m_placeBefore(documentCommands()->placeBefore), m_snapBefore(osnpoint), m_validityBefore(nvalid),
          m_input(static_cast<int>(m_pending.control | more | (base ? InputControl::FromLastPoint : 0) |
                                   (m_pending.keywords.empty() ? 0 : InputControl::MatchKeywords)),
                  m_pending.keywords)
    {
        m_input.ud_xset(static_cast<int>(m_pending.extended));
        if (base) {
            ZrGePoint3d local;
            cvutl(base, local.data());
            setLastInputPoint(local);
        } else { // answers to programs don't become the last point: it is always one of before
            documentCommands()->placeBefore = inWorld(lastPoint());
        }
        documentInput()->bandIsDashed = m_pending.isDashed;
        m_display.SaveAndSet(false);
        if (text)
            prompt(text);
    }
    ~Request()
    {
        setLastInputPoint(m_lastPoint);
        if (DocumentCommands* const commands = documentCommands())
            commands->placeBefore = m_placeBefore;
        osnpoint = m_snapBefore;
        nvalid = m_validityBefore;
        lastPacket = m_input.packet();
        suspendGlobcheckPop();
        if (DocumentInput* const input = documentInput()) {
            input->bandIsDashed = m_bandWasDashed;
            input->waitForEnter = m_waitedForEnter;
            input->validator = nullptr;
        }
    }
    Request(const Request&) = delete;
    Request& operator=(const Request&) = delete;

    CZrGetUserInput& input() { return m_input; }
    int answer(int status) const { return listAnswer(status, m_pending.keywords); }

private:
    const PendingRequest m_pending; // first: what is dragged isn't shown anew
    const CalledFromMainCmdLoopSetter m_notFromLoop{0};
    const DragPause m_drag;
    const ZrGePoint3d m_lastPoint;
    const OuterPrompts m_prompts;
    const bool m_bandWasDashed, m_waitedForEnter;
    const std::optional<ZrGePoint3d> m_placeBefore;
    const snap_point m_snapBefore;
    const short m_validityBefore;
    ZrEdUpdateDisplayPauseScope m_display; // the user sees what he is asked about
    CZrGetUserInput m_input;
};

int pointAnswer(const Request& request, int status, const ZrGePoint3d& local, double* point)
{
    const int answer = request.answer(status);
    if (answer == ListStatus::Normal)
        cvltu(local.data(), point);
    return answer;
}

template <class Read> int askNumber(const wchar_t* text, const double* base, double* value, Read read)
{
    if (!mayAsk())
        return ListStatus::Rejected;
    if (!value)
        return ListStatus::Error;
    Request request(text, base);
    double given = 0;
    const int answer = request.answer((request.input().*read)(&given));
    if (answer == ListStatus::Normal)
        *value = given;
    return answer;
}

using ReadNumber = int (CZrGetUserInput::*)(double*);
} // namespace

void keepInputText(const ZrString& text)
{
    GetDocGlobals()->part<LastText>().text = text;
}

int zredInitGet(int given, const wchar_t* keywords)
{
    if (!GetDocGlobals())
        return ListStatus::Normal;
    PendingRequest& pending = GetDocGlobals()->part<PendingRequest>();
    pending = {};
    suspendGlobcheckPop();
    documentInput()->validator = nullptr;
    for (const auto& row : rules)
        if (given & row.rule) {
            pending.control = (pending.control | row.sets) & ~row.clears;
            pending.extended |= row.extended;
        }
    pending.isDashed = given & InputRule::DashedLine;
    pending.keywords = keywords ? keywords : L"";
    return ListStatus::Normal;
}

int zredGetPoint(const double* base, const wchar_t* text, double* point)
{
    if (!GetDocGlobals() || !point)
        return ListStatus::Error;
    if (!mayAsk())
        return ListStatus::Rejected;
    Request request(text, base);
    ZrGePoint3d local;
    const int status =
        base ? request.input().GetPointApplyOrtho(local.data()) : request.input().GetPoint(local.data());
    return pointAnswer(request, status, local, point);
}

namespace
{
class SnapRecorder
{
public:
    explicit SnapRecorder(osnapData* snaps) { zredSetupOsnapData(snaps); }
    ~SnapRecorder() { zredCleanOsnapData(); }
    SnapRecorder(const SnapRecorder&) = delete;
    SnapRecorder& operator=(const SnapRecorder&) = delete;
};

// Points that a recorded action plays snap as they did while it was recorded.
class SnapsOfPlayedActions
{
public:
    SnapsOfPlayedActions() { apply(); }
    ~SnapsOfPlayedActions() { apply(); } // whatever the user has switched meanwhile
    SnapsOfPlayedActions(const SnapsOfPlayedActions&) = delete;
    SnapsOfPlayedActions& operator=(const SnapsOfPlayedActions&) = delete;

private:
    void apply() const
    {
        if (zredIsActionMacroDrivingTheCurrentCommand())
            setSysVarInt(L"OSMODE", m_modes);
    }
    const int m_modes = getSysVarInt(L"OSMODE") & ~SnapMode::SwitchedOff;
};

int readPoint(CZrGetUserInput& input, const double* base, osnapData* snaps, ZrGePoint3d& local)
{
    const SnapRecorder recorder(snaps);
    const SnapsOfPlayedActions modes;
    return base ? input.GetPointApplyOrtho(local.data()) : input.GetPoint(local.data());
}
} // namespace

int zds_getpointx(const double* base, const wchar_t* text, double* point, osnapData* snaps)
{
    if (!GetDocGlobals() || !point)
        return ListStatus::Error;
    if (!isAnybodyThere())
        return ListStatus::Rejected;
    Request request(text, base);
    ZrGePoint3d local;
    const int status = readPoint(request.input(), base, snaps, local);
    return pointAnswer(request, status, local, point);
}

int zds_getpointxEx(const double* base, const wchar_t* text, double* point, osnapData* snaps, int control,
                    int* status, bool hasOwnBand)
{
    if (control < 0)
        return zds_getpointx(base, text, point, snaps);
    if (!GetDocGlobals() || !point)
        return ListStatus::Error;
    Request request(nullptr, base,
                    InputControl::ArbitraryText | InputControl::MatchKeywords | InputControl::AllowNull |
                        (control & PointAtElevation ? InputControl::AtUcsElevation : 0) |
                        (hasOwnBand ? 0 : InputControl::RubberBand));
    request.input().prompt(text ? text : L"");
    ZrGePoint3d local;
    const int ended = readPoint(request.input(), base, snaps, local);
    if (status)
        *status = ended;
    const int answer = request.answer(ended);
    if (answer == ListStatus::Normal)
        std::ranges::copy_n(local.data(), 3, point);
    return answer;
}

// Listeners hear of a corner, and inside that of a point.
static void tellOfCorner(const upacket& packet, const ZrGePoint3d& base)
{
    const auto bits = static_cast<int>(packet.controlBits);
    if (ZrEdImpInputPointManager* const manager = currentInputPointManager())
        manager->sendNotification(&ZrEdInputContextReactor::beginGetCorner, &base, manager->promptString(),
                                  getRSGBitsFromUDBits(bits),
                                  bits & InputControl::MatchKeywords ? packet.keywordList.c_str() : nullptr);
}

static void tellOfCornersEnd(const upacket& packet, int status, ZrGePoint3d point)
{
    ZrEdImpInputPointManager* const manager = currentInputPointManager();
    if (!manager)
        return;
    const Zorv::PromptStatus answer = getPromptStatusFromUDStatus(status, packet.keywordList);
    const wchar_t* const keyword = answer == Zorv::eKeyword ? manager->keywordBuffer() : nullptr;
    manager->sendNotification(&ZrEdInputContextReactor::endGetCorner, answer, point, keyword);
}

int zredGetCorner(const double* base, const wchar_t* text, double* point)
{
    if (!mayAsk())
        return ListStatus::Rejected;
    if (!base || !point)
        return ListStatus::Error;
    Request request(text, base);
    tellOfCorner(request.input().packet(), inWorld(lastPoint()));
    ZrGePoint3d local;
    const int status = request.input().GetOppositeCorner(local.data());
    tellOfCornersEnd(request.input().packet(), status, inWorld(LocalPoint::ofNumbers(local)));
    return pointAnswer(request, status, local, point);
}

int zredOsnap(const double* point, const wchar_t* modes, double* place)
{
    if (!canAsk() || isDragged())
        return ListStatus::Rejected;
    const std::optional<SnapChoice> choice = snapModesIn(modes ? modes : L"");
    if (!point || !place || !choice)
        return ListStatus::Error;
    zr::settleChanges();
    const snap_point usersOwn = osnpoint;
    workingOsmodes = choice->custom;
    ZrGePoint3d local;
    cvutl(point, local.data());
    const PlaceOfProgram itself;
    const bool isFound =
        osnap(nullptr, choice->modes, local.data(), 0, nullptr, nullptr, 0, nullptr, false, false);
    osnpoint = usersOwn;
    if (!isFound)
        return ListStatus::Error;
    cvltu(local.data(), place);
    return ListStatus::Normal;
}

int zredGetDist(const double* base, const wchar_t* text, double* distance)
{
    return askNumber(text, base, distance, ReadNumber(&CZrGetUserInput::GetDistance));
}

int zredGetAngle(const double* base, const wchar_t* text, double* angle)
{
    if (angle)
        *angle = 0;
    return askNumber(text, base, angle, ReadNumber(&CZrGetUserInput::GetAngle));
}

int zredGetOrient(const double* base, const wchar_t* text, double* angle)
{
    return askNumber(text, base, angle, ReadNumber(&CZrGetUserInput::GetOrientationAngle));
}

int zredGetReal(const wchar_t* text, double* value)
{
    return askNumber(text, nullptr, value, ReadNumber(&CZrGetUserInput::GetReal));
}

int zredGetInt(const wchar_t* text, int& value)
{
    return zredGetInt(text, value, std::numeric_limits<int>::min(), std::numeric_limits<int>::max());
}

int zredGetInt(const wchar_t* text, int& value, int low, int high)
{
    if (!mayAsk())
        return ListStatus::Rejected;
    Request request(text, nullptr);
    int given = 0;
    const int answer = request.answer(request.input().GetInt(given, low, high));
    if (answer == ListStatus::Normal)
        value = given;
    return answer;
}

int zredGetString(int blanks, const wchar_t* text, ZrString& answer)
{
    constexpr int field = 0, line = 1, lineFromUser = 2; // scripts give him a field
    answer.clear();
    if (!mayAsk())
        return ListStatus::Rejected;
    Request request(text, nullptr);
    const bool isField = blanks == field || (blanks == lineFromUser && activity().scriptAnswers);
    request.input().getdat(isField ? field : line, nullptr);
    if (cancel())
        return ListStatus::Cancelled;
    if (request.input().packet().extendedBits & InputExtended::DeviceEvent)
        return ListStatus::Interrupted;
    answer = nultrm() ? L"" : tbfr;
    return ListStatus::Normal;
}

int zredGetKword(const wchar_t* text, ZrString& keyword, bool takesBlanks)
{
    keyword.clear();
    if (!canAsk())
        return ListStatus::Rejected;
    Request request(text, nullptr);
    if (takesBlanks)
        request.input().ud_xset(static_cast<int>(InputExtended::SpaceIsText));
    switch (const int answer = request.answer(request.input().GetKeyword())) {
    case ListStatus::Keyword: zredGetInput(keyword); return ListStatus::Normal;
    case ListStatus::None:
    case ListStatus::Cancelled:
    case ListStatus::Interrupted: return answer;
    default: return ListStatus::Error;
    }
}

int zredGetSymbolName(bool blanks, const wchar_t* text, ZrString& name)
{
    if (!mayAsk())
        return ListStatus::Rejected;
    Request request(text, nullptr, InputControl::AllowNull);
    ZrString typed;
    const int status = request.input().GetSymbolString(typed, blanks);
    if (status == UDStatus::Value)
        name = typed;
    return request.answer(status);
}

int zredGetInput(ZrString& text)
{
    text = GetDocGlobals() ? GetDocGlobals()->part<LastText>().text : ZrString();
    return GetDocGlobals() ? ListStatus::Normal : ListStatus::Error;
}

ZrEdJigInputData zredGetInputData()
{
    const DocumentInput* const input = documentInput();
    return {&lastPacket, static_cast<short>(input ? input->crosshairDevice : 0)};
}

int zredPrompt(const wchar_t* text)
{
    if (isDragged())
        return ListStatus::Rejected;
    const OuterPrompts outer;
    if (text)
        prompt(text);
    return ListStatus::Normal;
}

int zredGetString(int blanks, const wchar_t* text, wchar_t* buffer, std::size_t size)
{
    ZrString answer;
    return copyResult(zredGetString(blanks, text, answer), answer, buffer, size);
}

int zredGetKword(const wchar_t* text, wchar_t* buffer, std::size_t size)
{
    ZrString answer;
    return copyResult(zredGetKword(text, answer), answer, buffer, size);
}

int zredGetInput(wchar_t* buffer, std::size_t size)
{
    ZrString answer;
    return copyResult(zredGetInput(answer), answer, buffer, size);
}

int zredMenuCmd(const wchar_t* text)
{
    if (!mayAsk() || !text)
        return ListStatus::Rejected;
    ZrString rest = text;
    if (!CZrCoreInput().dollarcm(rest))
        return ListStatus::Error;
    keepInputText(rest);
    return rest.empty() ? ListStatus::Normal : ListStatus::Keyword;
}
