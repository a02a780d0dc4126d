/*
 * Checks who is told of changes and who may lock a document. Listeners are attached to an object
 * or a lock, and their notices are collected as letters or counts, so that order and number can be
 * compared in one go. The lock tests swap a shared caller pointer to play two parties within one
 * thread.
 */
#include <string>

#include "database/ZrDbImpLock.h"
#include "database/ZrDbObjectReactor.h"
#include "drawing.h"

// Writes down what it hears, one letter a notice.
struct Diary : ZrDbObjectReactor {
    std::string heard;
    void openedForModify(const ZrDbObject*) override { heard += 'o'; }
    void modified(const ZrDbObject*) override { heard += 'm'; }
    void erased(const ZrDbObject*, bool erasing) override { heard += erasing ? 'e' : 'u'; }
    void modifyUndone(const ZrDbObject*) override { heard += 'U'; }
    void cancelled(const ZrDbObject*) override { heard += 'c'; }
    void objectClosed(ZrDbObjectId) override { heard += '.'; }
    void goodbye(const ZrDbObject*) override { heard += 'g'; }
};

TEST_F(Drawing, ListenersHearEachChangeOnceAndInOrder)
{
    Diary diary;
    const ZrDbObjectId id = addLine(0, 0, 1, 0);
    ASSERT_EQ(ZrDbObject::addReactor(id, &diary), Zorv::eOk);
    // The boundary comes after the line is made, so that one step back undoes the edits and leaves
    // the line with its listener.
    undo.writeBoundary(8);
    {
        const ZrDbObjectPointer<ZrDbLine> line(id, ZrDb::kForWrite);
        line->setEndPoint({2, 0, 0});
        line->setThickness(1);
        line->downgradeOpen(); // ends the change, and stays open
        line->upgradeOpen();
        line->erase();
    }
    // Two setters share the first "om", which downgradeOpen completes. The erasing brings a second
    // round, "oem", and the full stop comes when the pointer leaves its scope.
    EXPECT_EQ(diary.heard, "omoem.");
    diary.heard.clear();
    undo.undoCommand(1);
    // Undoing tells of two steps back with the unerasing between them, and sends none of the
    // notices of an ordinary change.
    EXPECT_EQ(diary.heard, "UuU");

    // One that goes away while others are told, and takes another with it.
    struct Leaver : Diary {
        ZrDbObjectId id;
        ZrDbObjectReactor* other = nullptr;
        void modified(const ZrDbObject*) override
        {
            ZrDbObject::removeReactor(id, this);
            ZrDbObject::removeReactor(id, other);
        }
    } leaver;
    leaver.id = id;
    leaver.other = &diary;
    // Taken off and added again, the diary stands behind the leaver. It hears of the opening, but
    // is gone from the list before its turn for modified comes, so neither "m" nor the full stop
    // may reach it. The list must bear losing entries while it is being walked.
    ZrDbObject::removeReactor(id, &diary);
    ZrDbObject::addReactor(id, &leaver);
    ZrDbObject::addReactor(id, &diary);
    diary.heard.clear();
    moveEnd(id, 3, 0);
    EXPECT_EQ(diary.heard, "o");
}

static const void* currentCaller = nullptr;

TEST(DocumentLock, KeepsWritersApartAndLetsReadersShare)
{
    using namespace ZrAp;
    ZrDbImpLock::setCallerSource([] { return currentCaller; });
    // The addresses tell the two callers apart; the values play no part.
    const int command = 0, application = 0;
    const struct {
        DocLockMode held, asked;
        Zorv::ErrorStatus answer;
    } cases[] = {
        {kNotLocked, kWrite, Zorv::eOk},     {kRead, kRead, Zorv::eOk},
        {kRead, kWrite, Zorv::eLocked},      {kWrite, kRead, Zorv::eLocked},
        {kAutoWrite, kWrite, Zorv::eLocked}, {kWrite, kExclusiveWrite, Zorv::eLocked},
        {kNotLocked, kAutoWrite, Zorv::eOk},
    };
    for (const auto& test : cases) {
        ZrDbImpLock lock;
        currentCaller = &command;
        if (test.held != kNotLocked) {
            EXPECT_EQ(lock.setLocked(test.held, L"LINE"), Zorv::eOk);
            // The holder's own lock does not stand in its way, even when it holds a mere read lock
            // and asks to write. Unlocking takes off the inner one, and the held mode shows again.
            EXPECT_EQ(lock.setLocked(kWrite, L"'ZOOM"), Zorv::eOk); // its own locks nest
            EXPECT_EQ(lock.setUnlocked(), Zorv::eOk);
        }
        EXPECT_EQ(lock.myLockMode(), test.held);
        currentCaller = &application;
        EXPECT_EQ(lock.setLocked(test.asked, L""), test.answer) << test.held << ' ' << test.asked;
        // A granted read lock does not count as the caller's own here: read beside read is
        // allowed, yet the answer is false.
        EXPECT_EQ(lock.slowIsMyLock(), test.answer == Zorv::eOk && test.asked != kRead);
    }
    // The source is shared by all locks and would otherwise stay in place for later tests.
    ZrDbImpLock::setCallerSource(nullptr);
}

struct Guard : ZrDbLockReactor {
    int vetoes = 0;
    Zorv::ErrorStatus lockModeChanged(ZrDbImpLock*, ZrAp::DocLockMode, ZrAp::DocLockMode, ZrAp::DocLockMode,
                                      const wchar_t*) override
    {
        return veto();
    }
    void lockModeChangeVetoed(ZrDbImpLock*, const wchar_t*) override { ++vetoes; }
};

TEST(DocumentLock, ListenersMayForbidIt)
{
    ZrDbImpLock lock;
    Guard guard;
    lock.addReactor(&guard);
    EXPECT_EQ(lock.setLocked(ZrAp::kWrite, L"SAVE"), Zorv::eVetoed);
    EXPECT_EQ(lock.myLockMode(), ZrAp::kNotLocked);
    // A refusal leaves the mode as it was, and the listener hears of it once.
    EXPECT_EQ(guard.vetoes, 1);
}
