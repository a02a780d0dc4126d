// What users are asked before annotations come to a drawing.
#include "application/current_drawing.h"
#include "application/messages.h"
#include "commandloop/editing_services.h"
#include "commandloop/message_names.h"
#include "database/annotative_objects.h"
#include "database/open_objects.h"
#include "database/ZrDbDatabase.h"
#include "documents/DocumentActivity.h"
#include "hostui/picker_dialogs.h"
#include "ui/QnHostMessageBox.h"
#include "variables/asymb.h"
#include "variables/system_variables.h"
#include "viewports/annotation_scale.h"

// Asks for a scale only in model space, outside the block editor and while the scale is still 1:1;
// a scale that was already chosen stays. Setting CANNOSCALE reaches b_cannoscale() below, which
// can bring up the confirmation as well.
void zredInvokeAnnoSelectScaleDlg()
{
    if (activity().scriptAnswers || getSysVarInt(L"TILEMODE") == 0 ||
        getSysVarReal(L"CANNOSCALEVALUE") != 1.0 || getSysVarInt(L"BLOCKEDITOR") != 0)
        return;
    ZrApAnnoSelectScaleDialogParams question;
    if (ZrApHostDialogAnnoSelectScale::instance()->showDialog(&question) == 0 && question.showDialog())
        setSysVarString(L"CANNOSCALE", question.newScale());
}

bool zredInvokeAnnoPropModifiedWRNMsg()
{
    // The second button is Cancel, so a careless Enter keeps the scales.
    constexpr int style =
        MessageBoxStyle::OkCancel | MessageBoxStyle::Warning | MessageBoxStyle::SecondIsDefault;
    return activity().scriptAnswers ||
           QnHostMessageBox::simple()->show(rcCoreMsg(Message::AskLoseScales), style, L"", UiButton::Ok) ==
               UiButton::Ok; // whoever can't be asked has said what he wants
}

// Returns 1 in every case, so the result tells a caller nothing about the answer.
int zredInvokeAnnoScaleConfirmDlg()
{
    // Shared by all documents: once confirmed, the question doesn't come back while the program
    // runs.
    static bool isConfirmed = false;
    // The walk through the annotations comes last, since it opens objects and the other tests are
    // cheap.
    if (isConfirmed || activity().scriptAnswers || getSysVarInt(L"ANNOALLVISIBLE") != 0 ||
        getSysVarInt(L"ANNOAUTOSCALE") != 0 || !curDwg || !zrdbHasAnnotativeEntities(curDwg) ||
        !HasObjectWithoutCurScale(curDwg))
        return 1;
    ZrApHostDialogParams question;
    isConfirmed = askInDialog<ZrApHostDialogAnnoConfirm>(question);
    return 1;
}

bool HasObjectWithoutCurScale(const ZrDbDatabase* drawing)
{
    // No drawing gives no scale, and the answer is then false.
    const std::unique_ptr<ZrDbAnnotationScale> scale = drawing ? drawing->cannoscale() : nullptr;
    return scale && hasObjectWithoutScale(drawing, *scale);
}

bool hasObjectWithoutScale(const ZrDbDatabase* drawing, const ZrDbAnnotationScale& scale)
{
    for (const ZrDbObjectId id : zrdbAnnotationsInViews(drawing)) {
        const ZrDbObjectPointer<ZrDbObject> object(id);
        const ZrDbAnnotativeObjectPE* const kind = ZrDbAnnotativeObjectPE::of(object);
        const ZrDbObjectContextPE* const contexts = ZrDbObjectContextPE::getObjectContextPE(object);
        // Objects that aren't annotative, or that can't tell their scales, are passed over. The
        // first one without the scale ends the walk.
        if (kind && kind->annotative(object) && contexts && !contexts->hasContext(object, scale))
            return true;
    }
    return false;
}

// As menus and scripts write it: in quotes, with backslashes before what they would read otherwise.
static ZrString plainName(const ZrString& typed)
{
    std::wstring text(typed.c_str());
    if (!text.empty() && text.front() == L'"' && text.back() == L'"') {
        // For text of quotes alone both searches find nothing: the first erase empties it, and
        // npos + 1 wraps to 0 in the second. As a whole, "1\:2" in quotes becomes 1:2.
        text.erase(0, text.find_first_not_of(L'"'));
        text.erase(text.find_last_not_of(L'"') + 1);
    }
    std::erase(text, L'\\');
    return text.c_str();
}

namespace
{
bool b_cannoscale(bool set, const asymb& variable, SysvarValue& value)
{
    if (!curDwg)
        return false;
    if (!set) {
        const std::unique_ptr<ZrDbAnnotationScale> scale = BagVars::getAnnoScale();
        // Stands as the answer when the drawing has no current scale.
        value.text = L"1:1";
        return !scale || scale->getName(value.text) == Zorv::eOk;
    }
    const std::unique_ptr<ZrDbAnnotationScale> scale = annotationScaleNamed(plainName(value.text));
    const bool done = scale && BagVars::setAnnoScale(scale.get(), variable.name);
    if (!done)
        ol_errno = VariableError::OutOfRange;
    // Asked after the change, because HasObjectWithoutCurScale() looks at the scale that is
    // current by then.
    if (scale)
        zredInvokeAnnoScaleConfirmDlg();
    return done;
}
} // namespace

// Registers the handler while the program loads; nobody reads the constant.
[[maybe_unused]] static const bool areHandled = handleVariables({{L"CANNOSCALE", b_cannoscale}});
