#include "text/text_command.h"

#include <cmath>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "commandloop/editing_services.h"
#include "database/annotative_objects.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/symbol_search.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbField.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbText.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "drawing/new_curves.h"
#include "input/CZrGetUserInput.h"
#include "input/last_point.h"
#include "input/prompts.h"
#include "notices/ZrEdIPEReactor.h"
#include "text/message_names.h"
#include "text/paragraph_questions.h"
#include "variables/system_variables.h"

namespace
{
// Where the next line of the drawing's last text would stand; Enter goes on there.
struct LastText {
    bool isAny = false;
    ZrGePoint3d next; // local
    double angle = 0;
};

class TextLines
{
public:
    void run()
    {
        if (!askStart() || !askHeight() || !askAngle())
            return;
        for (ZrString text; askLine(Message::AskText, text) && !text.empty();) {
            std::unique_ptr<ZrDbText> made = line(text);
            ZrEdIPEManager::instance().sendIPEEnded(ZrEdIPEManager::kLineWasTyped, made.get(), false);
            add(std::move(made), text);
            nextLine();
        }
    }

    // One pattern of an attribute, for a block to come.
    void define()
    {
        int modes = getSysVarInt(L"AFLAGS", 0);
        auto made = std::make_unique<ZrDbAttributeDefinition>();
        ZrString question, value;
        if (!askModes(modes) || !askTag(*made) ||
            (!(modes & Constant) && !askLine(Message::AskAttributePrompt, question)) ||
            !askLine(modes & Constant ? Message::AskConstantValue : Message::AskAttributeValue, value) ||
            (modes & Multiple && !askFurtherParagraphs(value)) || !askStart() || !askHeight() || !askAngle())
            return;
        made->setInvisible(modes & Invisible);
        made->setConstant(modes & Constant);
        made->setVerified(modes & Verified);
        made->setPreset(modes & Preset);
        made->setLockPositionInBlock(modes & Locked);
        made->setPrompt(question);
        made->setTextString(value);
        place(*made);
        if (modes & Multiple) {
            hangParagraphs(*made);
            made->setTextString(value); // with its codes
        }
        if (modes & Annotative)
            ZrDbAnnotativeObjectPE::of(made.get())->setAnnotative(made.get(), true);
        setSysVarInt(L"AFLAGS", modes & ~(Multiple | Annotative));
        add(std::move(made), value);
        nextLine();
    }

private:
    enum Mode { // bits of AFLAGS, which forgets the last two
        Invisible = 1,
        Constant = 2,
        Verified = 4,
        Preset = 8,
        Locked = 16,
        Multiple = 32,
        Annotative = 64
    };

    // Each keyword turns its mode round, until Enter. False: cancelled.
    static bool askModes(int& modes)
    {
        const auto state = [&](Mode mode) {
            return rcCoreMsg(modes & mode ? Message::ModeIsOn : Message::ModeIsOff);
        };
        constexpr Mode keywords[] = {Invisible, Constant, Verified, Preset, Locked, Annotative, Multiple};
        const bool offersAll = getSysVarInt(L"ATTMULTI", 1);
        for (;;) {
            aprintf(rcCoreMsg(offersAll ? Message::AllAttributeModes : Message::AttributeModes),
                    state(Invisible), state(Constant), state(Verified), state(Preset), state(Locked),
                    state(Annotative), state(Multiple));
            CZrGetUserInput input(InputControl::AllowNull | InputControl::MatchKeywords,
                                  rcCoreMsg(offersAll ? Message::AllModeKeywords : Message::ModeKeywords));
            input.prompt(rcCoreMsg(offersAll ? Message::AskAnyMode : Message::AskMode));
            const int option = input.GetKeyword();
            if (option < 1)
                return option != UDStatus::Cancelled;
            modes ^= keywords[option - 1];
        }
    }

    // Downwards from the place that was given for a single line.
    static void hangParagraphs(ZrDbAttributeDefinition& definition)
    {
        if (definition.verticalMode() == ZrDbText::kBase) {
            if (!definition.isJustified())
                definition.setAlignmentPoint(definition.position());
            definition.setVerticalMode(ZrDbText::kTop);
        }
        zrdbiConvertIntoMTextAttribute(definition);
    }

    static bool askTag(ZrDbAttributeDefinition& definition)
    {
        for (ZrString tag; askLine(Message::AskAttributeTag, tag);) {
            if (definition.setTag(tag) == Zorv::eOk)
                return true;
            CZrCoreInput().badinput(rcCoreMsg(Message::TagIsInvalid), false);
        }
        return false;
    }

    struct Justification {
        ZrDbText::Horizontal horizontal;
        ZrDbText::Vertical vertical;
    };

    bool askStart()
    {
        enum Option { Justify = 1, Style };
        if (paperScale() != 0)
            zredInvokeAnnoSelectScaleDlg();
        for (;;) {
            switch (askPoint(rcCoreMsg(Message::AskTextStart), m_start, rcCoreMsg(Message::TextOptions))) {
            case UDStatus::Value: return true;
            case UDStatus::Null:
                if (!m_last.isAny)
                    return false;
                m_start = m_last.next;
                m_goesOn = true;
                return true;
            case Justify:
                return askJustification() &&
                       askPoint(rcCoreMsg(Message::AskTextPoint), m_start) == UDStatus::Value;
            case Style: askStyle(); break;
            default: return false;
            }
        }
    }

    bool askJustification()
    {
        using Text = ZrDbText;
        constexpr Justification justifications[] = {
            {Text::kLeft, Text::kBase},     {Text::kCenter, Text::kBase},  {Text::kRight, Text::kBase},
            {Text::kMiddle, Text::kBase},   {Text::kLeft, Text::kTop},     {Text::kCenter, Text::kTop},
            {Text::kRight, Text::kTop},     {Text::kLeft, Text::kCentred}, {Text::kCenter, Text::kCentred},
            {Text::kRight, Text::kCentred}, {Text::kLeft, Text::kBottom},  {Text::kCenter, Text::kBottom},
            {Text::kRight, Text::kBottom}};
        CZrGetUserInput input(InputControl::MatchKeywords, rcCoreMsg(Message::JustifyKeywords));
        input.prompt(rcCoreMsg(Message::AskJustify));
        const int answer = input.GetKeyword();
        if (answer > 0)
            m_justification = justifications[answer - 1];
        return answer > 0;
    }

    void askStyle()
    {
        ZrString name;
        CZrGetUserInput input(InputControl::AllowNull, nullptr);
        input.prompt(rcCoreMsg(Message::AskTextStyle), getSysVarString(L"TEXTSTYLE"));
        input.gline(name);
        if (!name.empty() && !setSysVarString(L"TEXTSTYLE", name))
            aprintf(rcCoreMsg(Message::NoSuchTextStyle), name);
    }

    // From the drawing to the sheet, for styles whose texts are as large there at every scale; 0 for others.
    static double paperScale()
    {
        const ZrDbObjectPointer<ZrDbTextStyleTableRecord> style(activeHeader()->textstyle());
        const ZrDbAnnotativeObjectPE* const kind = ZrDbAnnotativeObjectPE::of(style);
        return kind && kind->annotative(style) ? getSysVarReal(L"CANNOSCALEVALUE", 1) : 0;
    }

    // Unless the style has one.
    bool askHeight()
    {
        const ZrDbObjectPointer<ZrDbTextStyleTableRecord> style(activeHeader()->textstyle());
        const double fixed = style ? style->textSize() : 0, toPaper = paperScale();
        double size = fixed > 0 ? fixed : activeHeader()->textsize();
        int status = UDStatus::Null;
        if (!m_goesOn && fixed <= 0) {
            const unsigned question = toPaper > 0 ? Message::AskHeightOnSheet : Message::AskTextHeight;
            status = askDistance(ZrString::format(rcCoreMsg(question), size), size, nullptr, {}, m_start);
        }
        if (status == UDStatus::Value)
            setSysVarReal(L"TEXTSIZE", size);
        m_height = toPaper > 0 ? size / toPaper : size;
        return status == UDStatus::Value || status == UDStatus::Null;
    }

    bool askAngle()
    {
        m_angle = m_last.angle;
        if (m_goesOn)
            return true;
        setLastInputPoint(m_start);
        CZrGetUserInput input(InputControl::AllowNull | InputControl::FromLastPoint, nullptr);
        input.prompt(rcCoreMsg(Message::AskTextAngle), m_angle);
        const int status = input.GetOrientationAngle(&m_angle);
        m_last.angle = m_angle;
        return status == UDStatus::Value || status == UDStatus::Null;
    }

    // False: cancelled.
    static bool askLine(unsigned question, ZrString& text)
    {
        CZrGetUserInput input(InputControl::AllowNull, nullptr);
        input.prompt(rcCoreMsg(question));
        input.gline(text);
        return !cancel();
    }

    static void add(std::unique_ptr<ZrDbText> made, const ZrString& typed)
    {
        const ZrDbText* const added = made.get();
        if (!addToDrawing(std::move(made)) || !zrdbHasFields(typed))
            return;
        const ZrDbObjectPointer<ZrDbText> text(added->objectId(), ZrDb::kForWrite);
        const auto* const attribute = ZrDbTaggedText::cast(text);
        const bool hasParagraphs = attribute && attribute->isMTextAttribute();
        if (text)
            zrdbWriteText(text, hasParagraphs ? typed : withoutParagraphs(typed));
    }

    // Fields of several lines don't fit into one.
    static ZrString withoutParagraphs(const ZrString& typed)
    {
        ZrDbField fields;
        fields.setFieldCode(typed, curDwg);
        fields.evaluate();
        const int count = fields.childCount();
        for (int i = count; i-- > 0;)
            if (fields.childText(i).find_first_of(L"\r\n") != ZrString::npos)
                fields.removeChild(i);
        if (fields.childCount() == count)
            return typed;
        alert(rcCoreMsg(Message::FieldHasLines));
        return fields.getFieldCode(ZrDbField::kFieldCode);
    }

    std::unique_ptr<ZrDbText> line(const ZrString& text) const
    {
        auto made = std::make_unique<ZrDbText>();
        made->setTextString(text);
        place(*made);
        return made;
    }

    static void takeLookOf(const ZrDbTextStyleTableRecord& style, ZrDbText& text)
    {
        text.setWidthFactor(style.xScale());
        text.setObliquing(style.obliquingAngle());
        text.setBackward(style.flagBits() & ZrDbTextStyleTableRecord::Backward);
        text.setUpsideDown(style.flagBits() & ZrDbTextStyleTableRecord::UpsideDown);
    }

    void place(ZrDbText& text) const
    {
        const ZrGePoint3d at = inWorld(m_start);
        text.setNormal(planeNormal());
        text.setPosition(at);
        text.setTextStyle(activeHeader()->textstyle());
        text.setHeight(m_height);
        text.setRotation(angleInPlane(m_angle));
        if (const ZrDbObjectPointer<ZrDbTextStyleTableRecord> style(activeHeader()->textstyle()); style)
            takeLookOf(*style, text);
        text.setHorizontalMode(m_justification.horizontal);
        text.setVerticalMode(m_justification.vertical);
        if (text.isJustified())
            text.setAlignmentPoint(at);
        text.realign(curDwg);
        ZrDbAnnotativeObjectPE::of(&text)->resetToStyle(&text);
    }

    void nextLine()
    {
        constexpr double spacing = 5.0 / 3;
        const double angle = angleInPlane(m_angle);
        m_start += ZrGeVector3d(std::sin(angle), -std::cos(angle), 0) * (spacing * m_height);
        m_last.isAny = true;
        m_last.next = m_start;
    }

    LastText& m_last = GetDocGlobals()->part<LastText>();
    Justification m_justification{ZrDbText::kLeft, ZrDbText::kBase};
    ZrGePoint3d m_start; // local
    double m_height = 0, m_angle = 0;
    bool m_goesOn = false;
};
} // namespace

void textCmd()
{
    TextLines().run();
}

void ccATTDEF()
{
    TextLines().define();
}

void cchATTDEF()
{
    ccATTDEF();
}
