/*
 * Asks for the place, look and words of single-line texts and attribute definitions, and adds them
 * to the current drawing. The commands at the end each build a TextLines for one run. It first
 * settles a pattern text, through askPlace or placeAs; place then copies that pattern onto a new
 * line, add puts the line into the drawing, and nextLine moves the pattern one line on. So the
 * pattern must exist before a line is made, and a line must be added before the pattern moves.
 * LastText is kept with the document, so a later command can go on from it.
 */
#include "text/text_command.h"

#include <algorithm>
#include <cmath>

#include "application/alerts.h"
#include "application/current_drawing.h"
#include "application/say.h"
#include "application/script_host.h"
#include "application/ZrDocGlobals.h"
#include "blocks/attribute_dialogs.h"
#include "commandloop/editing_services.h"
#include "database/annotative_objects.h"
#include "database/classic_print.h"
#include "database/coordinates.h"
#include "database/object_copies.h"
#include "database/symbol_search.h"
#include "database/symbol_tables.h"
#include "database/ZrDbAttribute.h"
#include "database/ZrDbDatabase.h"
#include "database/ZrDbField.h"
#include "database/ZrDbHeader.h"
#include "database/ZrDbLayerTableRecord.h"
#include "database/ZrDbMText.h"
#include "database/ZrDbText.h"
#include "database/ZrDbTextStyleTableRecord.h"
#include "database/ZrFontDescription.h"
#include "display/display_queue.h"
#include "documents/DocumentActivity.h"
#include "drawing/new_curves.h"
#include "geometry/matrices.h"
#include "notices/ZrEdIPEReactor.h"
#include "pal/messages.h"
#include "pal/Operation.h"
#include "properties/text_styles.h"
#include "questions/questions.h"
#include "questions/typed_names.h"
#include "regeneration/append.h"
#include "requests/keyword_text.h"
#include "runtime/ZrRxVariablesDictionary.h"
#include "text/message_names.h"
#include "text/paragraph_questions.h"
#include "texteditor/texteditor.h"
#include "throat/Command.h"
#include "throat/exported_lookup.h"
#include "variables/system_variables.h"
#include "viewports/view_scale.h"
#include "viewports/ZrViewport.h"

namespace
{
// Enter goes on below the drawing's last text.
struct LastText {
    std::unique_ptr<ZrDbText> next; // all but its words; null: there is none yet
    double angle = 0;
};

// askStart finds a row by its keyword and placeAs by its pair of modes, so both the keywords and
// the pairs must stay unique.
struct Justification {
    const wchar_t* option;
    ZrDbText::Horizontal horizontal;
    ZrDbText::Vertical vertical;
    bool standsUpright = false; // vertical texts may have it
};
// On a vertical style askStart accepts only the rows that end in true; it refuses the others and
// asks again.
constexpr Justification justifications[] = {
    {L"Align", ZrDbText::kAligned, ZrDbText::kBase, true},
    {L"Center", ZrDbText::kCenter, ZrDbText::kBase, true},
    {L"Right", ZrDbText::kRight, ZrDbText::kBase, true},
    {L"Middle", ZrDbText::kMiddle, ZrDbText::kBase, true},
    {L"Fit", ZrDbText::kFit, ZrDbText::kBase},
    {L"BL", ZrDbText::kLeft, ZrDbText::kBottom},
    {L"BC", ZrDbText::kCenter, ZrDbText::kBottom},
    {L"BR", ZrDbText::kRight, ZrDbText::kBottom},
    {L"ML", ZrDbText::kLeft, ZrDbText::kCentred},
    {L"MC", ZrDbText::kCenter, ZrDbText::kCentred},
    {L"MR", ZrDbText::kRight, ZrDbText::kCentred},
    {L"TL", ZrDbText::kLeft, ZrDbText::kTop},
    {L"TC", ZrDbText::kCenter, ZrDbText::kTop},
    {L"TR", ZrDbText::kRight, ZrDbText::kTop},
    {L"Left", ZrDbText::kLeft, ZrDbText::kBase, true},
};
// Found by position, so Left must stay the last of the rows: with 15 of them this is index 14.
// questionForStart compares addresses with it, which works because m_justification points into the
// table and not to a copy.
constexpr const Justification& leftmost = justifications[std::size(justifications) - 1]; // the usual one

// Others may ask whether texts are being typed.
class RunningText
{
public:
    // The flag is bound to the object's lifetime, so each early return in run sets it back to 0.
    RunningText() { tell(1); }
    ~RunningText() { tell(0); }
    // A copy would write 0 at its own end while the first object is still running.
    RunningText(const RunningText&) = delete;
    RunningText& operator=(const RunningText&) = delete;

private:
    static void tell(short isRunning) { ZrRxVariablesDictionary::setInt16(L"TEXTCOMMANDACTIVE", isRunning); }
};

// Scripts and programs give what they know, and go on.
bool isAnsweredByProgram()
{
    return isScripted() || GetDocGlobals()->programInput() == ProgramInput::Supplies;
}

// Nothing resets the members between two runs, so a command makes a fresh object; a second run
// would still find m_goesOn set by the first.
class TextLines
{
public:
    // Several goes on until an empty answer, One stops after the first line, and OneOfPrograms is
    // one line for a script or program but several for a person.
    enum class Lines { Several, OneOfPrograms, One };
    void run(Lines lines)
    {
        // Made before askPlace, so the variable already reads 1 while place, height and angle are
        // asked.
        const RunningText running;
        if (!askPlace())
            return;
        const bool isAnswered = isAnsweredByProgram();
        // Tested before writing in place, so a menu macro that still has answers gets plain
        // questions even where texts are otherwise written in the drawing.
        if (lines != Lines::One && !isAnswered && activity().menuAnswers)
            return addLinesOfMacro();
        if (lines != Lines::One && writesInPlace() && !isAnswered) {
            writeInPlace();
            return tellWhetherItIsSeen();
        }
        const bool isAlone = lines == Lines::One || (lines == Lines::OneOfPrograms && isAnswered);
        ZrString text;
        do {
            if (!askLine(Message::AskText, text) || text.empty())
                return;
            addLine(newLine(text));
        } while (!isAlone);
        // Reached only when a single line was wanted and has been added: a cancelled or empty
        // answer returns from inside the loop.
        const bool isOfProgram = GetDocGlobals()->programInput() == ProgramInput::Supplies;
        if (scriptHost() && lines == Lines::OneOfPrograms && !isOfProgram)
            scriptHost()->skipAnswer({L""}); // by which a person would end
    }

    // One pattern of an attribute, for a block to come.
    void define()
    {
        int modes = getSysVarInt(L"AFLAGS");
        auto made = std::make_unique<ZrDbAttributeDefinition>();
        ZrString question, value;
        if (!askModes(modes))
            return;
        // Must be set before askPlace, because askHeight chooses its question by it.
        m_isAnnotative = modes & Annotative;
        // The order of the questions is the order of the operands, and the first one cancelled
        // ends the command with nothing added. A constant attribute is asked for no prompt, since
        // its value is never asked for later.
        if (!askTag(*made) || (!(modes & Constant) && !askLine(Message::AskAttributePrompt, question)) ||
            !askLine(modes & Constant ? Message::AskConstantValue : Message::AskAttributeValue, value) ||
            (modes & Multiple && !askFurtherParagraphs(value)) || !askPlace())
            return;
        addPattern(std::move(made), modes, question, value);
    }

    // The same as a dialog was filled in.
    void define(bool (&dialog)(CAttribTextParameters&))
    {
        CAttribTextParameters wanted;
        wanted.alignBelowPrevious = m_last.next != nullptr;
        if (m_last.next)
            wanted.position = m_last.next->position();
        auto made = std::make_unique<ZrDbAttributeDefinition>();
        if (!dialog(wanted))
            return;
        if (made->setTag(ZrString(wanted.tag).makeUpper()) != Zorv::eOk)
            return refuseAnswer(Message::TagIsInvalid);
        if (!placeAs(wanted))
            return;
        // The last two bits come from the dialog alone, the others from AFLAGS. With AFLAGS at 33
        // and only the annotative box ticked, 33 loses its 32 and gains 64, which gives 65.
        const int modes = (getSysVarInt(L"AFLAGS") & ~(Multiple | Annotative)) |
                          (wanted.multipleLines ? Multiple : 0) | (wanted.annotative ? Annotative : 0);
        if (wanted.annotative)
            ZrDbPaperOrientationPE::of(made.get())
                ->setPaperOrientation(made.get(), wanted.matchLayoutOrientation);
        addPattern(std::move(made), modes, modes & Constant ? ZrString() : wanted.prompt,
                   wanted.defaultValue);
    }

private:
    void addPattern(std::unique_ptr<ZrDbAttributeDefinition> made, int modes, const ZrString& question,
                    const ZrString& value)
    {
        made->setInvisible(modes & Invisible);
        made->setConstant(modes & Constant);
        made->setVerified(modes & Verified);
        made->setPreset(modes & Preset);
        made->setLockPositionInBlock(modes & Locked);
        made->setPrompt(question);
        made->setTextString(value);
        // The value is set before this call, so that realign inside place already has the words to
        // work with.
        place(*made);
        // Comes after place, since hangParagraphs starts from the position and modes that place
        // has just copied.
        if (modes & Multiple) {
            hangParagraphs(*made);
            made->setTextString(value); // with its codes
        }
        if (modes & Annotative)
            ZrDbAnnotativeObjectPE::of(made.get())->setAnnotative(made.get(), true);
        // Keeps the modes as the next default, without the two that hold for one attribute only:
        // 41, which is 1 + 8 + 32, is stored as 9.
        setSysVarInt(L"AFLAGS", modes & ~(Multiple | Annotative));
        // add comes before nextLine, because an aligned pattern takes its line height from the
        // text that was added last.
        add(std::move(made), value);
        nextLine();
    }

    // Up to an empty one, as people type them.
    void addLinesOfMacro()
    {
        // menuAnswers is tested again before each question, so once the macro has run out nobody
        // is asked for another line.
        for (ZrString text; activity().menuAnswers && askLine(Message::AskText, text) && !text.empty();)
            addLine(newLine(text));
    }

    std::unique_ptr<ZrDbText> newLine(const ZrString& text) const
    {
        auto made = std::make_unique<ZrDbText>();
        made->setTextString(text);
        place(*made);
        return made;
    }
    // Blanks alone leave room for a line.
    bool addLine(std::unique_ptr<ZrDbText> made)
    {
        const ZrString text = made->textString();
        // A line of blanks adds nothing but still moves the pattern, which leaves the gap. The
        // false result keeps keepLine from listing a text that doesn't exist.
        if (ZrString(text).trim().empty()) {
            nextLine();
            return false;
        }
        // Sent before add, so those who listen get a text that is not yet in the drawing.
        ZrEdIPEManager::instance().sendIPEEnded(ZrEdIPEManager::kLineWasTyped, made.get(), false);
        add(std::move(made), text);
        nextLine();
        return true;
    }

    // While a text is written it is as large as one can read it.
    void tellWhetherItIsSeen() const
    {
        const ZrViewport* const viewport = GetCurVP();
        // Speaks up when the letters are lower than one pixel, measured in drawing units.
        // m_lastLine is null if no line was added, and then there is nothing to tell.
        if (viewport && !m_lastLine.isNull() && m_pattern->height() < viewport->scale().displayPerPixel)
            say(Message::TextIsTiny, m_pattern->height());
    }

    // Below one another, or where the user clicks, until an empty line. Keys go back to earlier ones. Escape
    // gives up the line that is being written, and ends; its words stay in the command line, to be copied.
    void writeInPlace()
    {
        // Only the value 2 lets the user return to earlier lines, by key or by Alt and a click.
        const bool goesBack = getSysVarInt(L"DTEXTED") == 2;
        std::vector<ZrDbObjectId> written;
        NewLine among;
        // at lies between 0 and written.size(). Below the size it names a line that is already in
        // the drawing; equal to it, it means a new line at the place of the pattern.
        for (std::size_t at = 0;;) {
            const bool isNew = at == written.size();
            among.original = isNew ? ZrDbObjectId() : written[at];
            among.hasPrevious = goesBack && at > 0;
            among.hasNext = !isNew;
            // An earlier line is edited as a copy, so Escape can drop the changes and leave the
            // text in the drawing as it was.
            std::unique_ptr<ZrDbText> line = isNew ? newLine(L"") : copyOf<ZrDbText>(written[at]);
            ZrGePoint3d clicked;
            const ZrString before = line->textString();
            const NewLineEnd end = writeNewLine(*line, among, clicked);
            if (end == NewLineEnd::Escape) {
                if (line->textString() != before)
                    sayLine(Message::LineIsGivenUp, line->textString());
                return;
            }
            const bool isEmpty = line->textString().empty();
            // May lengthen or shorten written, so the size is read again below. isEmpty is taken
            // before, because the line is moved away here.
            keepLine(std::move(line), at, written);
            synchZorvDisplay(true); // it is seen while the next one is written
            if (end == NewLineEnd::Click) {
                at = goesBack && Quenlark::Zorvexa::PAL::Operation::isKeyPressed(zr::Key::Alt)
                         ? lineAt(clicked, written)
                         : written.size();
                // lineAt gives the size when no line was hit, so a click on free ground and a
                // click without Alt both start a new line there.
                if (at == written.size())
                    beginAt(clicked);
                continue;
            }
            if (end == NewLineEnd::Done || (isEmpty && end == NewLineEnd::Enter))
                return;
            among.caret = end == NewLineEnd::Previous ? NewLine::AtEnd : NewLine::AtBegin;
            // An emptied line has left the list and the one after it has slid into its index, so
            // at stays. A line with letters moves on by one. The limit is for a new line of
            // blanks: with two lines written and at 2, nothing was listed, so 3 is cut back to 2.
            at = end == NewLineEnd::Previous ? at - 1 : std::min(at + !isEmpty, written.size());
        }
    }
    // Alt goes back to the line there, if there is one.
    static std::size_t lineAt(const ZrGePoint3d& place, const std::vector<ZrDbObjectId>& written)
    {
        // Compares x and y in world coordinates and ignores z. A text that can't be opened or has
        // no extents counts as not hit.
        const auto isThere = [&](ZrDbObjectId id) {
            ZrDbExtents box;
            const ZrDbObjectPointer<ZrDbText> text(id);
            return text && text->getGeomExtents(box) == Zorv::eOk && place.x >= box.minPoint().x &&
                   place.x <= box.maxPoint().x && place.y >= box.minPoint().y && place.y <= box.maxPoint().y;
        };
        // Where boxes overlap, the line written first wins. Without a hit the result is
        // written.size(), which the caller reads as a new line.
        return static_cast<std::size_t>(std::ranges::find_if(written, isThere) - written.begin());
    }
    // A line without letters is no text: it is erased, or never made.
    void keepLine(std::unique_ptr<ZrDbText> line, std::size_t at, std::vector<ZrDbObjectId>& written)
    {
        const ZrString text = line->textString();
        if (at == written.size()) {
            if (text.empty())
                return;
            // addLine has just set m_lastLine, so this is the id of the new text.
            if (addLine(std::move(line)))
                written.push_back(m_lastLine);
        } else if (text.empty()) {
            // The erased line leaves its space empty: neither the pattern nor the other lines
            // move.
            eraseAll({written[at]});
            written.erase(written.begin() + static_cast<std::ptrdiff_t>(at));
        } else if (const ZrDbObjectPointer<ZrDbText> old(written[at], ZrDb::kForWrite); old) {
            // Only the words go back from the edited copy; place and look of the text in the
            // drawing are not touched here.
            zrdbWriteEditedText(old, text);
        }
    }
    static void eraseAll(const std::vector<ZrDbObjectId>& written)
    {
        for (const ZrDbObjectId id : written)
            if (const ZrDbObjectPointer<ZrDbText> text(id, ZrDb::kForWrite); text)
                text->erase();
    }
    void beginAt(const ZrGePoint3d& place)
    {
        // A justified text hangs on its alignment point, any other on its position; that point
        // lands on the click. Both points move by the same way, so their distance stays: from a
        // position (0,0) and an alignment point (5,0), a click at (20,10) leads to (15,10) and
        // (20,10).
        const ZrGeVector3d way =
            place - (m_pattern->isJustified() ? m_pattern->alignmentPoint() : m_pattern->position());
        m_pattern->setPosition(m_pattern->position() + way);
        if (m_pattern->isJustified())
            m_pattern->setAlignmentPoint(m_pattern->alignmentPoint() + way);
    }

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
        constexpr std::pair<const wchar_t*, Mode> options[] = {
            {L"Invisible", Invisible}, {L"Constant", Constant}, {L"Verify", Verified},
            {L"Preset", Preset},       {L"Lock", Locked},       {L"Annotative", Annotative},
            {L"Multiple", Multiple}};
        const bool offersAll = getSysVarInt(L"ATTMULTI");
        for (;;) {
            say(offersAll ? Message::AllAttributeModes : Message::AttributeModes, state(Invisible),
                state(Constant), state(Verified), state(Preset), state(Locked), state(Annotative),
                state(Multiple));
            const Answer answer = askWord(offersAll ? Message::AskAnyMode : Message::AskMode);
            const auto* const mode = answer.rowIn(options);
            if (!mode)
                return !answer.isCancelled();
            // The same keyword twice changes nothing in the end: Preset turns 1 into 9, and once
            // more into 1.
            modes ^= mode->second;
        }
    }

    // Downwards from the place that was given for a single line.
    static void hangParagraphs(ZrDbAttributeDefinition& definition)
    {
        // A text on its base line at the left has no alignment point in use. It must get one
        // before the mode changes, since kTop makes the text justified and that point then holds
        // it. So a definition at (10,5) hangs down from (10,5).
        if (definition.verticalMode() == ZrDbText::kBase) {
            if (!definition.isJustified())
                definition.setAlignmentPoint(definition.position());
            definition.setVerticalMode(ZrDbText::kTop);
        }
        zrdbiConvertIntoMTextAttribute(definition);
    }

    static bool askTag(ZrDbAttributeDefinition& definition)
    {
        // setTag decides what a valid tag is. A refused tag is asked for again, and only
        // cancelling gives false.
        for (ZrString tag;
             !::askText(Message::AskAttributeTag, tag, {.kind = TextKind::Name}).isCancelled();) {
            if (definition.setTag(tag) == Zorv::eOk)
                return true;
            refuseAnswer(Message::TagIsInvalid);
        }
        return false;
    }

    using Style = ZrDbObjectPointer<ZrDbTextStyleTableRecord>;
    static Style currentStyle() { return Style(activeHeader()->textstyle()); }

    static constexpr double downwards = 3 * M_PI / 2;
    static bool isVertical() // each letter stands below the one before
    {
        const Style style = currentStyle();
        return style && style->isVertical();
    }

    // These two take their direction from the two points, so no angle is asked for them.
    bool runsBetweenPoints() const
    {
        const ZrDbText::Horizontal mode = m_justification->horizontal;
        return mode == ZrDbText::kAligned || mode == ZrDbText::kFit;
    }

    // What the user has chosen last is none of a script's that runs at night.
    static bool isNewForm()
    {
        constexpr int remembers = 3;
        return zredGetCommandVersion() >= remembers && !scriptHost();
    }

    // All that a new text needs but its words. False: cancelled.
    bool askPlace()
    {
        if (paperScale() != 0)
            zredInvokeAnnoSelectScaleDlg();
        // The remembered option is wrapped as if it had been answered, so the same table look-up
        // serves. A value that matches no row leaves Left in force.
        const Answer last(keywordMeant(getSysVarString(L"TEXTJUSTIFY"), rcCoreOptions(Message::AskJustify)),
                          rcCoreOptions(Message::AskJustify));
        if (const auto* const usual = last.rowIn(justifications); usual && isNewForm())
            m_justification = usual;
        if (!askStart())
            return false;
        // The pattern is then a clone of the one kept in LastText, with its height, angle and
        // justification, so no more questions are needed.
        if (m_goesOn)
            return true;
        if (runsBetweenPoints() && !askOtherEnd())
            return false;
        // Aligned texts skip both questions: the letters give the height and the points the angle.
        // Fitted ones skip the angle only. m_height stays 0 for an aligned text, and newPattern
        // then falls back on the header's text size.
        const bool isAligned = m_justification->horizontal == ZrDbText::kAligned;
        if ((!isAligned && !askHeight()) || (!runsBetweenPoints() && !askAngle()))
            return false;
        m_pattern = newPattern();
        return true;
    }

    bool placeAs(const CAttribTextParameters& wanted)
    {
        const auto isWanted = [&](const Justification& each) {
            return each.horizontal == wanted.horizontalMode && each.vertical == wanted.verticalMode;
        };
        if (const auto found = std::ranges::find_if(justifications, isWanted);
            found != std::end(justifications))
            m_justification = found;
        // Below a previous text, only the justification is taken from the dialog before this
        // return, and the pattern doesn't use it: the clone brings its own place, height and
        // angle.
        if (wanted.alignBelowPrevious && m_last.next) {
            m_pattern.reset(ZrDbText::cast(m_last.next->clone()));
            return true;
        }
        m_start = LocalPoint::fromWorld(wanted.position);
        m_height = wanted.height > 0 ? wanted.height : usualHeight();
        m_angle = wanted.rotation * M_PI / 180 + (isVertical() ? downwards : 0); // 0: letters are upright
        // Shows the tag in capitals at the place being asked for. It gives the pattern away and
        // leaves m_pattern null, which is one reason why newPattern is called again below; the
        // other is that m_start may have changed.
        const auto shownTag = [&] {
            m_pattern = newPattern();
            m_pattern->setTextString(ZrString(wanted.tag).makeUpper());
            return std::unique_ptr<ZrDbEntity>(std::move(m_pattern));
        };
        // A text between two points needs both of them from the screen, whatever the dialog says;
        // the others are asked for a point only if that was wanted.
        if (runsBetweenPoints() ? !askPoint(Message::AskTextEnds, m_start).isGiven() || !askOtherEnd()
                                : wanted.specifyOnScreen &&
                                      !askPoint(questionForStart(), m_start, {.preview = shownTag}).isGiven())
            return false;
        m_pattern = newPattern();
        return true;
    }

    unsigned questionForStart() const
    {
        if (runsBetweenPoints())
            return Message::AskTextEnds;
        return m_justification == &leftmost ? Message::AskTextStart : Message::AskTextPlace;
    }

    bool askStart()
    {
        saySettings();
        for (;;) {
            Answer answer = askPoint(questionForStart(), m_start, {.layPlane = true});
            if (answer.isGiven())
                return true;
            // Enter goes on only if there is a text to go on from. Otherwise it matches no keyword
            // below and ends the command.
            if (answer.isNothing() && m_last.next) {
                m_pattern.reset(ZrDbText::cast(m_last.next->clone()));
                return m_goesOn = true;
            }
            if (answer.is(L"Style")) {
                if (!askStyle())
                    return false;
                continue;
            }
            // The justification may be named at once or after Justify. The second answer replaces
            // the first, and both go through the same look-up.
            if (answer.is(L"Justify"))
                answer = askWord(Message::AskJustify);
            const Justification* const chosen = answer.rowIn(justifications);
            if (!chosen)
                return false;
            if (isVertical() && !chosen->standsUpright) {
                refuseAnswer(Message::NotForVertical);
                continue;
            }
            // Set before the loop asks again, because the next question depends on it: a single
            // place, or the first of two ends.
            m_justification = chosen;
            if (isNewForm())
                setSysVarString(L"TEXTJUSTIFY", chosen->option);
        }
    }

    void saySettings() const
    {
        if (const Style style = currentStyle(); style && muttering())
            say(Message::TextSettings, getSysVarString(L"TEXTSTYLE"), m_justification->option);
    }

    static bool askStyle() // false: cancelled
    {
        ZrString name;
        // Setting TEXTSTYLE is itself the test of the name, so an accepted name is already current
        // when the question returns. A question mark passes untested and leads to the list.
        const auto refusal = [](const ZrString& typed) {
            return typed == L"?" || setSysVarString(L"TEXTSTYLE", typed) ? FailureText()
                                                                         : Message::NoSuchTextStyle;
        };
        if (askForName({Message::AskTextStyle, getSysVarString(L"TEXTSTYLE")}, name, {.refusal = refusal})
                .isCancelled())
            return false;
        if (name == L"?")
            listTextStyles();
        return true;
    }

    // The line runs from one point to the other.
    bool askOtherEnd()
    {
        for (;;) {
            if (!askPoint(Message::AskTextOtherEnd, m_end, {.from = m_start, .leavesPlane = false}).isGiven())
                return false;
            // Two equal points would give the line no direction, and directionOf divides by their
            // distance.
            if (!(m_end == m_start))
                return true;
            refuseAnswer(Message::TextEndsAreOne);
        }
    }

    // From the drawing to the sheet, for styles whose texts are as large there at every scale; 0 for others.
    static double paperScale()
    {
        const Style style = currentStyle();
        const ZrDbAnnotativeObjectPE* const kind = ZrDbAnnotativeObjectPE::of(style);
        return kind && kind->annotative(style) ? getSysVarReal(L"CANNOSCALEVALUE") : 0;
    }

    static double fixedHeight() // 0: texts of the style have any
    {
        const Style style = currentStyle();
        return style ? style->textSize() : 0;
    }
    // With no fixed height, a text size of 2.5 and a paper scale of 0.01, the height in the
    // drawing is 2.5 / 0.01 = 250. A paper scale of 0 means the size is used as it is.
    static double usualHeight()
    {
        const double fixed = fixedHeight(), toPaper = paperScale();
        return (fixed > 0 ? fixed : activeHeader()->textsize()) / (toPaper > 0 ? toPaper : 1);
    }

    // Unless the style has one.
    bool askHeight()
    {
        const double fixed = fixedHeight(), toPaper = paperScale();
        double size = fixed;
        if (fixed <= 0) {
            const bool differs = m_isAnnotative && getSysVarReal(L"CANNOSCALEVALUE") != 1;
            if (!askDistance(toPaper > 0 ? Message::AskHeightOnSheet
                             : differs   ? Message::AskHeightInModel
                                         : Message::AskTextHeight,
                             size,
                             {.byDefault = activeHeader()->textsize(),
                              .notZero = true,
                              .notNegative = true,
                              .from = m_start})
                     .isGiven())
                return false;
            // Keeps the size as it was typed, before the division below, because usualHeight
            // divides by the scale itself. A size of 3 at scale 0.01 is stored as 3, while
            // m_height becomes 300.
            setSysVarReal(L"TEXTSIZE", size);
        }
        m_height = toPaper > 0 ? size / toPaper : size;
        return true;
    }

    bool askAngle()
    {
        m_angle = isVertical() ? downwards : m_last.angle;
        double direction = 0;
        // The leading colons reach the free function; the member of the same name would hide it.
        if (!::askAngle(Message::AskTextAngle, direction,
                        {.kind = AngleKind::Direction,
                         .byDefault = angleInPlane(m_angle),
                         .from = m_start,
                         .showsSize = false})
                 .isGiven())
            return false;
        m_angle = angleFromPlane(direction);
        // The direction of a column isn't remembered, or the next horizontal text would be offered
        // it as its default.
        if (!isVertical())
            m_last.angle = m_angle;
        return true;
    }

    // False: cancelled.
    static bool askLine(unsigned question, ZrString& text)
    {
        return !::askText(question, text).isCancelled();
    }

    void add(std::unique_ptr<ZrDbText> made, const ZrString& typed)
    {
        ZrDbText* const added = made.release();
        if (apndrZrDbEntity(added) != Zorv::eOk)
            return;
        // Set only once the text is in the drawing, so m_lastLine never names a text whose adding
        // failed.
        m_lastLine = added->objectId();
        if (!zrdbHasFields(typed))
            return;
        // Fields need a second pass: the text is opened again by its id and written from the typed
        // words. Only an attribute with paragraphs may keep fields of several lines.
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
        // The line breaks are in the results of the fields and not in their codes, so they must be
        // evaluated before they are searched.
        fields.evaluate();
        const int count = fields.childCount();
        // Backwards, so that removing a field doesn't shift those still to be looked at. The alert
        // below comes once, however many were removed.
        for (int i = count; i-- > 0;)
            if (fields.childText(i).find_first_of(L"\r\n") != ZrString::npos)
                fields.removeChild(i);
        if (fields.childCount() == count)
            return typed;
        alert(rcCoreMsg(Message::FieldHasLines));
        return fields.getFieldCode(ZrDbField::kFieldCode);
    }

    std::unique_ptr<ZrDbText> newPattern() const
    {
        auto text = std::make_unique<ZrDbText>();
        setEntityDefaultProps(text.get());
        putOnTextLayer(*text);
        const ZrGePoint3d at = inWorld(m_start);
        const Justification& justification = *m_justification;
        text->setNormal(planeNormal());
        text->setPosition(at);
        text->setTextStyle(activeHeader()->textstyle());
        text->setHeight(m_height > 0 ? m_height : activeHeader()->textsize());
        text->setLineAngle(angleInPlane(m_angle), curDwg);
        // Comes after the style is set and writes width, slant and the two mirror flags into the
        // text itself.
        if (const Style style = currentStyle(); style)
            takeLookOf(*style, *text);
        text->setHorizontalMode(justification.horizontal);
        text->setVerticalMode(justification.vertical);
        // isJustified depends on the two modes, so they must be set first. Texts between two
        // points get the second one here, the others their own place.
        if (text->isJustified())
            text->setAlignmentPoint(runsBetweenPoints() ? inWorld(m_end) : at);
        return text;
    }

    static void takeLookOf(const ZrDbTextStyleTableRecord& style, ZrDbText& text)
    {
        text.setWidthFactor(style.xScale());
        text.setObliquing(style.obliquingAngle());
        text.setBackward(style.flagBits() & ZrDbTextStyleTableRecord::Backward);
        text.setUpsideDown(style.flagBits() & ZrDbTextStyleTableRecord::UpsideDown);
    }

    // TEXTLAYER: "." is the current one; a layer that isn't there yet is made like layer 0.
    static void putOnTextLayer(ZrDbText& text)
    {
        ZrString name = getSysVarString(L"TEXTLAYER");
        // Leaves the text on the layer that setEntityDefaultProps gave it. The same happens below
        // if the layer can be neither found nor made.
        if (name == L".")
            return;
        if (name.empty())
            name = rcCoreMsg(Message::NameOfTextLayer);
        ZrDbObjectId layer;
        if (SymUtil::getSymbolId(SymUtil::kLayer, name, layer, curDwg) != Zorv::eOk)
            layer = makeLayer(name);
        if (!layer.isNull())
            text.setLayer(layer);
    }

    static ZrDbObjectId makeLayer(const ZrString& name)
    {
        const ZrDbObjectPointer<ZrDbLayerTableRecord> like(curDwg->layerZero());
        ZrDbLayerTable* table = nullptr;
        if (!like || curDwg->getSymbolTable(table, ZrDb::kForWrite) != Zorv::eOk)
            return {};
        auto* const made = static_cast<ZrDbLayerTableRecord*>(like->clone());
        ZrDbObjectId id;
        // Once add succeeds the table owns the record, which is only closed here. If naming or
        // adding fails nobody else has it, so it is deleted.
        if (made->setName(name) == Zorv::eOk && table->add(id, made) == Zorv::eOk)
            made->close();
        else
            delete made;
        table->close();
        return id;
    }

    // What the pattern says of place and look.
    void place(ZrDbText& text) const
    {
        const ZrDbText& like = *m_pattern;
        text.setPropertiesFrom(&like);
        text.setNormal(like.normal());
        text.setPosition(like.position());
        text.setTextStyle(like.textStyle());
        text.setHeight(like.height());
        text.setRotation(like.rotation());
        text.setWidthFactor(like.widthFactor());
        text.setObliquing(like.obliquing());
        text.setBackward(like.isBackward());
        text.setUpsideDown(like.isUpsideDown());
        text.setHorizontalMode(like.horizontalMode());
        text.setVerticalMode(like.verticalMode());
        if (text.isJustified())
            text.setAlignmentPoint(like.alignmentPoint());
        // Needs the words, the modes and the alignment point together, so it follows all the
        // setters, and callers set the words before place.
        text.realign(curDwg);
        ZrDbAnnotativeObjectPE::of(&text)->resetToStyle(&text);
    }

    static ZrGeVector3d directionOf(const ZrDbText& text)
    {
        if (text.horizontalMode() == ZrDbText::kAligned || text.horizontalMode() == ZrDbText::kFit)
            return (text.alignmentPoint() - text.position()).normal();
        // This angle is measured in the plane of the text, so the vector has to be turned into
        // world coordinates.
        const double angle = text.lineAngle(curDwg);
        return ZrGeMatrix3d::planeToWorld(text.normal()) * ZrGeVector3d(std::cos(angle), std::sin(angle), 0);
    }

    // As far down as the font of the style wants, or to the right of a column; the other way for texts that
    // stand on their heads.
    void nextLine()
    {
        ZrDbText& text = *m_pattern;
        const ZrFontDescription& fonts = text.fonts(curDwg);
        const ZrGeVector3d along = directionOf(text);
        const double height = text.horizontalMode() == ZrDbText::kAligned ? heightOfLast() : text.height();
        // Normal times direction points to the left of the writing: up for a line that runs to the
        // right, and to the right for a column that runs down. A spacing of 1.6 and a height of
        // 2.5 make a step of 4.
        const ZrGeVector3d left = text.normal().crossProduct(along) * (fonts.lineSpacing * height);
        const bool isColumn = fonts.flags & ZrFontDescription::Vertical;
        // An upright line goes against that vector, so down; an upright column goes with it. Being
        // upside down swaps either case.
        const ZrGeVector3d step = isColumn == text.isUpsideDown() ? -left : left;
        // The following lines start at the left with the same angle and height. along and height
        // are taken before the mode changes, since both depend on it.
        if (text.horizontalMode() == ZrDbText::kAligned) { // only the first line fills the stretch
            text.setLineAngle(angleOf(ZrGeMatrix3d::worldToPlane(text.normal()) * along), curDwg);
            text.setHeight(height);
            text.setHorizontalMode(ZrDbText::kLeft);
        }
        if (text.isJustified())
            text.setAlignmentPoint(text.alignmentPoint() + step);
        text.setPosition(text.position() + step);
        // Each line leaves a clone of the moved pattern behind, so the next command can go on even
        // if this one is cancelled later.
        m_last.next.reset(ZrDbText::cast(text.clone()));
    }

    // A fitted text gets its height from its letters.
    double heightOfLast() const
    {
        const ZrDbObjectPointer<ZrDbText> text(m_lastLine);
        return text ? text->height() : m_pattern->height();
    }

    // A reference into the globals of the document that is current when the object is made;
    // changes to it outlive the command.
    LastText& m_last = GetDocGlobals()->part<LastText>();
    const Justification* m_justification = &leftmost;
    LocalPoint m_start, m_end;
    // The height is in drawing units, with 0 for not given, and the angle is in radians.
    double m_height = 0, m_angle = 0;
    bool m_goesOn = false;
    bool m_isAnnotative = false;         // by itself, whatever its style is
    std::unique_ptr<ZrDbText> m_pattern; // of the next line
    // Stays null until a line has been added; heightOfLast then uses the height of the pattern.
    ZrDbObjectId m_lastLine;
};
} // namespace

void textCmd()
{
    TextLines().run(TextLines::Lines::OneOfPrograms);
}

void oneTextCmd()
{
    TextLines().run(TextLines::Lines::One);
}

void linesOfTextCmd()
{
    TextLines().run(TextLines::Lines::Several);
}

void ccATTDEF()
{
    // Without a dialog, either because the command line was wanted or because the look-up found
    // none, the same questions are asked on the command line.
    auto* const dialog = Command::UseCommandLineUI()
                             ? nullptr
                             : attributeDialog<bool(CAttribTextParameters&)>("MFCAttributeDefinition");
    dialog ? TextLines().define(*dialog) : cchATTDEF();
}

void cchATTDEF()
{
    TextLines().define();
}
