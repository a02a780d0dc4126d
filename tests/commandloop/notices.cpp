/*
 * Checks how the editor passes notices round its reactors: in what order, what a refusal does, and
 * what happens when a listener throws or the list changes on the way. Each Listener writes its
 * name and the notice into the fixture's log, so one comparison shows both who heard something and
 * in what order. A listener hears nothing until it has been added to the editor, and it can refuse
 * only while it is being asked.
 */
#include <gtest/gtest.h>

#include <stdexcept>

#include "notices/ZrEditorImp.h"
#include "runtime/start.h"

namespace
{

using Log = std::vector<std::string>;

// Writes down what it hears, and refuses what it is told to.
class Listener : public ZrEditorReactor
{
public:
    // The text to refuse has to be one of the words that hear gets, such as "quits".
    Listener(Log& log, std::string name, std::string refuses = {})
        : m_log(log), m_name(std::move(name)), m_refuses(std::move(refuses))
    {
    }

    void commandWillStart(const wchar_t*) override { hear("starts"); }
    void beginQuit() override { hear("quits"); }
    void quitAborted() override { hear("stays"); }
    void beginDocClose(ZrDbDatabase*) override { hear("closes"); }
    void docCloseAborted(ZrDbDatabase*) override { hear("stays open"); }
    void layoutSwitched(const wchar_t*) override { hear("layout"); }
    void sysVarChanged(const wchar_t*, bool) override { hear("variable"); }
    // Stands for a broken listener. It throws before anything reaches the log.
    void viewChanged() override { throw std::runtime_error("broken"); }

private:
    Log& m_log;
    std::string m_name;
    std::string m_refuses;

    void hear(const std::string& what)
    {
        // Written before the refusal, so the log also shows the listener that refused.
        m_log.push_back(m_name + " " + what);
        if (what == m_refuses) {
            // A veto counts only during the notice, which is why it is made from here.
            EXPECT_EQ(veto(), Zorv::eOk);
        }
    }
};

class Notices : public testing::Test
{
protected:
    Notices()
    {
        initializeZrRx(zrrxZorvHooks());
        ZrEditorReactor::rxInit();
        ZrEditor::rxInit();
        ZrEditorImp::rxInit();
    }

    ZrEditorImp editor;
    Log log;
};

} // namespace

// The round stops at the refusal, so c isn't asked at all. Only a is told that the program stays,
// since b knows already.
TEST_F(Notices, WhoAgreedHearsThatAnotherRefused)
{
    Listener a(log, "a"), b(log, "b", "quits"), c(log, "c");
    // Adding a twice has no effect: it appears only once per notice in the log.
    for (Listener* listener : {&a, &b, &c, &a})
        editor.addReactor(listener);
    EXPECT_EQ(editor.sendBeginQuit(), Zorv::eVetoed);
    EXPECT_EQ(log, (Log{"a quits", "b quits", "a stays"}));
    EXPECT_EQ(a.veto(), Zorv::eNotApplicable); // nobody asked
}

// Unlike quitting, the start of a command goes to everybody even after a refusal. The refusal
// shows in the result.
TEST_F(Notices, AllHearOfACommandThatOneRefuses)
{
    Listener a(log, "a", "starts"), b(log, "b");
    editor.addReactor(&a);
    editor.addReactor(&b);
    EXPECT_FALSE(editor.sendCommandWillStart(L"LINE"));
    EXPECT_EQ(log, (Log{"a starts", "b starts"}));
}

// A listener gets both notices before the next one gets its first.
TEST_F(Notices, EachHearsOfTheLayoutAndItsVariableTogether)
{
    Listener a(log, "a"), b(log, "b");
    editor.addReactor(&a);
    editor.addReactor(&b);
    editor.sendLayoutSwitched(L"Layout1");
    EXPECT_EQ(log, (Log{"a layout", "a variable", "b layout", "b variable"}));
}

// The exception stops inside the editor, which drops the listener. The later notice finds nobody,
// so the log stays empty.
TEST_F(Notices, AListenerThatFailsIsNotAskedAgain)
{
    Listener a(log, "a");
    editor.addReactor(&a);
    editor.sendViewChanged();
    editor.sendCommandWillStart(L"LINE");
    EXPECT_TRUE(log.empty());
}

// In the middle of a round the first listener removes itself and the one after it, then adds a new
// one. The round must survive this, and the next notice reaches only the newcomer.
TEST_F(Notices, ListenersMayLeaveAndComeWhileANoticeGoesRound)
{
    struct Leaver : ZrEditorReactor {
        ZrEditorImp* editor;
        ZrEditorReactor *next, *late;
        void beginCloseAll() override
        {
            editor->removeReactor(this);
            editor->removeReactor(next);
            editor->addReactor(late);
        }
    } leaver;
    Listener next(log, "next"), late(log, "late");
    leaver.editor = &editor;
    leaver.next = &next;
    leaver.late = &late;
    editor.addReactor(&leaver);
    editor.addReactor(&next);
    editor.sendBeginCloseAll();
    editor.sendBeginQuit();
    EXPECT_EQ(log, (Log{"late quits"}));
}
