// Scripts for the program: typed lines, and lines with a colon for everything that isn't typed. A line that
// begins with ";" is a comment.
#pragma once

#include "application/script_host.h"
#include "requests/TypedNesting.h"

#include <climits>
#include <deque>
#include <functional>
#include <iosfwd>
#include <optional>
#include <string>

class Driver;
class HostApplication;
struct ZrEdCommandStruc;

class Script final : public IZrScriptHost
{
public:
    Script(HostApplication& host, std::istream& input, std::string name);
    ~Script();
    Script(const Script&) = delete;
    Script& operator=(const Script&) = delete;

    // Gives the next line to the driver, and those that are typed behind it. False at the end.
    bool next();
    // False: no drawing is just being opened. What a program asks at its start isn't for the script, which
    // was written for the drawing.
    bool leavesQuestionAtStart();
    int exitCode() const { return m_exitCode; }

    ScriptLine line() const override;
    ZrString textAhead() const override;
    void mistakeMade() override;
    void drawingMissed() override;
    void sheetMissed() override;
    void objectsMissed() override { m_areAnswersLeft = true; }
    void endScript(int exitCode) override;
    void skipAnswer(std::initializer_list<const wchar_t*> words) override;
    void answerRefused(const ZrString& answer, AskedFor asked) override;
    bool goesOnWith(const ZrString& text) override;
    void wordUnread() override;
    void lineIsDoubtful(const ZrString& why) override { fail(why.c_str()); }

private:
    std::optional<std::wstring> readLine();
    std::optional<std::wstring> readLineInPlace();
    std::wstring withoutTabs(const std::wstring& line);
    int lineBeingTyped() const;
    void takeBackLines();
    bool choosesPlace(const std::wstring& line);
    void typeLine(const std::wstring& line);
    void checkEnd();
    void typeToNobody(const std::wstring& entry);
    bool typesOn();
    std::wstring peekLine();                                          // which is read again
    bool runVerb(const std::wstring& verb, const std::wstring& rest); // false: there is no such line
    bool movePointer(const std::wstring& verb, const std::wstring& rest);
    bool changeWindows(const std::wstring& verb, const std::wstring& rest);
    void betweenCommands(std::function<void()> work);
    void open(const std::wstring& name);
    bool leaveOutRefused(); // true: a command is being left
    bool hasRefused();      // anything since the core waited last
    bool beginsProgramAgain();
    bool resumesCalled();
    bool isAskedAgain();
    bool isAnswerNext() const;
    bool beginsBehindEnterTooMany(const ZrString& word) const;
    bool isUnknown() const; // the command that was typed last
    ZrEdCommandStruc commandByShortName() const;
    bool mayChangeWrongly() const;
    void tellDoubtfulCommand() const;
    void tellLeftOut(const std::wstring& answers);
    bool beginsNextCommand(const std::wstring& line) const;
    enum class Place { Any, Command, Sheet, Drawing }; // where what follows is done
    void miss(Place place, const std::wstring& why);
    void missDrawing(const std::wstring& why);
    int nextWindow() const;
    bool readAnswer(std::wistringstream& words);
    void fail(const std::wstring& why);

    HostApplication& m_host;
    std::istream& m_input;
    std::string m_name;
    int m_line = 0;
    TypedNesting m_program; // that began on lines before, and goes on
    std::wstring m_lost;    // the line that is typed while no drawing is open
    int m_exitCode = 0;
    bool m_hasEnded = false;
    enum class Opening { None, AsksForName, HasName } m_opening = Opening::None; // typed, without a colon
    std::wstring m_wanted;          // the drawing that ":open" opens now
    bool m_isOpenedMissing = false; // a drawing that the script wanted to open
    int m_firstMissing = INT_MAX;   // its window: from there on others count otherwise
    int m_mistakes = 0;
    struct {
        int mistakes = 0;
        const void* document = nullptr;
    } m_beforeOpening;
    Place m_missing = Place::Any;    // what follows is meant for one that couldn't be shown
    bool m_answersFollow = false;    // on lines of their own, those of a refused command
    bool m_endsAtGap = false;        // what is left out: behind the next empty line commands count again
    bool m_areAnswersLeft = false;   // since the core waited last: it had more to ask
    unsigned m_refusals = 0;         // mistakes that were made as the core waited last
    int m_told = 0;                  // the same with unknown names, behind which programs go on
    bool m_isScriptStopped = false;  // one that this one has called: its command still waits
    bool m_isTextRefused = false;    // since then, that any words might have answered
    bool m_isProgramRefused = false; // since then: a command of the user's waits
    std::wstring m_question;         // that the core asked then
    std::wstring m_partAsked;        // the same for a part of its answer
    std::deque<std::wstring> m_typedAhead; // by the last `next`, and not yet read by the core, perhaps
    std::deque<std::wstring> m_takenBack;  // to be read again
    std::wstring m_lineBehind;             // those that were typed ahead; empty: it isn't known yet
};
