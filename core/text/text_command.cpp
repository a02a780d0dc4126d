#include "text/text_command.h"

#include <cmath>

#include "application/current_drawing.h"
#include "application/messages.h"
#include "application/ZrDocGlobals.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/symbol_search.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbText.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "drawing/new_curves.h"
#include "input/CZrGetUserInput.h"
#include "input/last_point.h"
#include "input/prompts.h"
#include "text/message_names.h"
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
        for (ZrString text; readLine(text);) {
            addToDrawing(line(text));
            nextLine();
        }
    }

private:
    struct Justification {
        ZrDbText::Horizontal horizontal;
        ZrDbText::Vertical vertical;
    };

    bool askStart()
    {
        enum Option { Justify = 1, Style };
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

    // Unless the style has one.
    bool askHeight()
    {
        const ZrDbObjectPointer<ZrDbTextStyleTableRecord> style(activeHeader()->textstyle());
        m_height = style && style->textSize() > 0 ? style->textSize() : activeHeader()->textsize();
        if (m_goesOn || (style && style->textSize() > 0))
            return true;
        const int status = askDistance(ZrString::format(rcCoreMsg(Message::AskTextHeight), m_height),
                                       m_height, nullptr, {}, m_start);
        if (status == UDStatus::Value)
            setSysVarReal(L"TEXTSIZE", m_height);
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

    static bool readLine(ZrString& text)
    {
        CZrGetUserInput input(InputControl::AllowNull, nullptr);
        input.prompt(rcCoreMsg(Message::AskText));
        input.gline(text);
        return !cancel() && !text.empty();
    }

    // The angle counts from the user's X axis, that of the entity from the plane's.
    double angleInPlane() const
    {
        ZrGeVector3d direction(std::cos(m_angle), std::sin(m_angle), 0);
        cvutlv(direction.data(), direction.data());
        return angleOf(direction);
    }

    std::unique_ptr<ZrDbEntity> line(const ZrString& text) const
    {
        const ZrGePoint3d place = toWorld(m_start);
        auto made =
            std::make_unique<ZrDbText>(place, text, activeHeader()->textstyle(), m_height, angleInPlane());
        made->setNormal(planeNormal());
        made->setThickness(activeHeader()->thickness());
        made->setHorizontalMode(m_justification.horizontal);
        made->setVerticalMode(m_justification.vertical);
        if (made->isJustified())
            made->setAlignmentPoint(place);
        made->realign(curDwg);
        return made;
    }

    void nextLine()
    {
        constexpr double spacing = 5.0 / 3;
        const double angle = angleInPlane();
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
