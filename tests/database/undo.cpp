/*
 * Takes edits, settings, dictionary entries and transactions back and brings them again, and
 * compares the drawing with what it held before. Most work runs through step(), which fences it
 * with two boundaries so that one undoCommand takes back one command. The drawn lines are read by
 * value as one state that can be compared whole, while ids are compared where it matters which
 * object has returned. The transaction manager works on the same undo object as the commands do.
 */
#include <random>
#include <string_view>

#include "database/classic_files.h"
#include "database/ZrDbDictionary.h"
#include "database/ZrDbHostApplicationServices.h"
#include "database/ZrDbImpTransactionManager.h"
#include "drawing.h"
#include "runtime/resbuf.h"
#include "runtime/ZrRxVariable.h"
#include "runtime/ZrRxVariablesDictionary.h"

class UndoHistory : public Drawing
{
protected:
    // What a command does around its work.
    template <class Work> void step(const wchar_t* name, const Work& work)
    {
        undo.writeBoundary(8);
        work();
        undo.writeBoundary(16, name);
    }
};

TEST_F(UndoHistory, TakesStepsBackAndBringsThemAgain)
{
    ZrDbObjectId first;
    step(L"LINE", [&] { first = addLine(0, 0, 1, 0); });
    step(L"LINE", [&] {
        addLine(1, 0, 2, 0);
        addLine(2, 0, 3, 0);
    });
    step(L"MOVE", [&] { moveEnd(first, 5, 5); });
    step(L"ERASE", [&] { erase(first); });
    const Lines afterErase = lines();

    ASSERT_EQ(undo.undoCommand(1), Zorv::eOk);
    EXPECT_EQ(lines(), (Lines{{0, 0, 5, 5}, {1, 0, 2, 0}, {2, 0, 3, 0}}));
    // Two commands go: the move, and the LINE that drew two lines at once. Only the first line is
    // left, with its old end.
    ASSERT_EQ(undo.undoCommand(2), Zorv::eOk);
    EXPECT_EQ(lines(), (Lines{{0, 0, 1, 0}}));
    EXPECT_EQ(undo.lastUndoCount(), 2);
    ASSERT_EQ(undo.redoCommand(2), Zorv::eOk);
    EXPECT_EQ(lines(), (Lines{{0, 0, 5, 5}, {1, 0, 2, 0}, {2, 0, 3, 0}}));
    // Three commands had been undone and two brought back, so ERASE is the one that remains here.
    ASSERT_EQ(undo.redoCommand(-1), Zorv::eOk);
    EXPECT_EQ(lines(), afterErase);
    // Asking for more than the four commands there are is no error; it stops at the empty drawing.
    ASSERT_EQ(undo.undoCommand(99), Zorv::eOk);
    EXPECT_TRUE(lines().empty());
    EXPECT_FALSE(undo.isUndoAvailable());

    ZrDbObject* object = nullptr;
    // Undoing the creation goes further than erasing: the id finds no object even when erased ones
    // are asked for.
    EXPECT_EQ(zrdbOpenObject(object, first, ZrDb::kForRead, true), Zorv::eGone);
    step(L"LINE", [&] { addLine(9, 9, 8, 8); });
    EXPECT_FALSE(undo.isMultiRedoAvailable()); // what was undone no longer fits
}

TEST_F(UndoHistory, SubcommandsStopAtTheirMarksAndAtTheCommand)
{
    step(L"LINE", [&] { addLine(0, 0, 0, 1); });
    for (const bool markFirst : {true, false}) { // commands mark before a change or after it
        undo.writeBoundary(8);
        for (int i = 1; i <= 3; ++i) {
            if (markFirst)
                undo.writeBoundary(4);
            addLine(i, 0, i, 1);
            if (!markFirst)
                undo.writeBoundary(4);
        }
        // With the line of the command before there are four lines, and each call takes back one,
        // whether its mark stands before or behind it.
        for (std::size_t left : {3, 2, 1}) {
            EXPECT_EQ(undo.undoSubCommandInternal(UndoWalk::Subcommands, 1), 0);
            EXPECT_EQ(lines().size(), left);
        }
        // The command has nothing left to give back, so the call fails and leaves the line of the
        // earlier LINE alone. The boundary behind this loop is written only afterwards, because
        // subcommands are undone while their command still runs.
        EXPECT_NE(undo.undoSubCommandInternal(UndoWalk::Subcommands, 1), 0);
        EXPECT_EQ(lines().size(), 1u);
        undo.writeBoundary(16, L"LINE");
    }
}

TEST_F(UndoHistory, GroupsAndMarksCountAsOne)
{
    step(L"LINE", [&] { addLine(0, 0, 0, 1); });
    undo.beginGroup();
    step(L"LINE", [&] { addLine(1, 0, 1, 1); });
    step(L"LINE", [&] { addLine(2, 0, 2, 1); });
    undo.endGroup();
    step(L"LINE", [&] { addLine(3, 0, 3, 1); });

    undo.undoCommand(1);
    EXPECT_EQ(lines().size(), 3u);
    // The group goes as a whole, both its commands in one count, which takes the drawing from 3
    // lines to 1.
    undo.undoCommand(1);
    EXPECT_EQ(lines().size(), 1u);
    undo.redoCommand(1);
    EXPECT_EQ(lines().size(), 3u);
    undo.redoCommand(1);
    EXPECT_EQ(lines().size(), 4u);

    undo.setMark();
    step(L"LINE", [&] { addLine(4, 0, 4, 1); });
    step(L"LINE", [&] { addLine(5, 0, 5, 1); });
    EXPECT_EQ(undo.getUndoMarkCount(), 1);
    undo.goBackToMark(1);
    EXPECT_EQ(lines().size(), 4u);
    EXPECT_EQ(undo.getUndoMarkCount(), 0);
    // lastUndoCount() tells how much goBackToMark() took, so the same count brings both lines
    // again, and the mark with them.
    undo.redoCommand(undo.lastUndoCount());
    EXPECT_EQ(lines().size(), 6u);
    EXPECT_EQ(undo.getUndoMarkCount(), 1);
}

TEST_F(UndoHistory, SettingsReturnToo)
{
    step(L"SETVAR", [&] {
        database.setLtscale(3);
        database.setDimpost(L"<> mm");
        database.setCecolor(ZrCmColor(ZrCmEntityColor(1, 2, 3)));
        EXPECT_EQ(database.setLunits(9), Zorv::eBadArgument);
    });
    undo.undoCommand(1);
    EXPECT_EQ(database.ltscale(), 1);
    EXPECT_EQ(database.dimpost(), L"");
    EXPECT_TRUE(database.cecolor().isByLayer());
    undo.redoCommand(1);
    EXPECT_EQ(database.ltscale(), 3);
    EXPECT_EQ(database.dimpost(), L"<> mm");
    // Red is in the highest of the three bytes, so 1, 2, 3 read as 0x010203.
    EXPECT_EQ(database.cecolor().getRGB(), 0x010203u);
}

// Any mixture of edits, taken back and brought again in any steps, gives the same drawings.
TEST_F(UndoHistory, EveryStateComesBackInAnyOrder)
{
    // The fixed seed gives the same run each time, so a failure can be repeated.
    std::mt19937 random(7);
    const auto pick = [&](std::size_t n) { return random() % n; };
    std::vector<ZrDbObjectId> ids;
    // states[n] is the drawing after n steps, with the untouched drawing at 0; the walk below
    // relies on this index.
    std::vector<Lines> states{lines()};
    for (int i = 0; i < 200; ++i) {
        step(L"EDIT", [&] {
            for (std::size_t edits = 1 + pick(4); edits; --edits) {
                // The null id stands in while nothing has been added, as pick(0) would divide by
                // zero. It forces the kind to 0, so the first edit adds a line.
                const ZrDbObjectId id = ids.empty() ? ZrDbObjectId() : ids[pick(ids.size())];
                const std::size_t kind = id.isNull() ? 0 : pick(4);
                // An erased line can only be brought back here, not moved, so whatever kind was
                // picked for it, its erasure is turned round.
                if (kind == 0)
                    ids.push_back(addLine(i, static_cast<double>(edits), i, 0));
                else if (kind == 1 || id.isErased())
                    erase(id, !id.isErased());
                else
                    moveEnd(id, i, static_cast<double>(pick(100)));
            }
        });
        states.push_back(lines());
    }
    std::size_t now = states.size() - 1;
    for (int i = 0; i < 300; ++i) {
        const std::size_t count = 1 + pick(9);
        // Steps back only if that many exist, and otherwise forward if they fit: with 201 states,
        // 3 steps from 198 would end at 201, one past the last, so nothing moves. The comparison
        // below is made in either case.
        if (pick(2) && now >= count) {
            ASSERT_EQ(undo.undoCommand(static_cast<int>(count)), Zorv::eOk);
            now -= count;
        } else if (now + count < states.size()) {
            ASSERT_EQ(undo.redoCommand(static_cast<int>(count)), Zorv::eOk);
            now += count;
        }
        ASSERT_EQ(lines(), states[now]) << i;
    }
}

// Erased, brought back and moved while it stays open for writing: all of it returns together.
TEST_F(UndoHistory, ErasuresAndOtherChangesOfOneOpenReturnTogether)
{
    const ZrDbObjectId id = addLine(0, 0, 1, 0);
    const Lines before = lines();
    // Each letter is one call on the open line: m moves its end, e erases it, and b, being
    // neither, brings it back through erase(false).
    for (const std::string_view changes : {"e", "em", "me", "emb", "eb", "ebm", "ebme"}) {
        const auto change = [&](ZrDbLine& line) {
            for (const char each : changes)
                EXPECT_EQ(each == 'm' ? line.setEndPoint({7, 7, 0}) : line.erase(each == 'e'), Zorv::eOk);
        };
        // Cancelling must drop the whole sequence at once, without any help from the undo history.
        ZrDbLine* cancelled = nullptr;
        ASSERT_EQ(zrdbOpenObject(cancelled, id, ZrDb::kForWrite), Zorv::eOk);
        change(*cancelled);
        EXPECT_EQ(cancelled->cancel(), Zorv::eOk);
        EXPECT_EQ(lines(), before) << changes;

        // The pointer is a temporary that ends with this statement, so the line is let go before
        // step() writes its closing boundary.
        step(L"EDIT", [&] { change(*ZrDbObjectPointer<ZrDbLine>(id, ZrDb::kForWrite)); });
        const Lines after = lines();
        // The second round undoes what a redo has made, not only what the edit itself recorded.
        for (int i = 0; i < 2; ++i) {
            undo.undoCommand(1);
            EXPECT_EQ(lines(), before) << changes;
            undo.redoCommand(1);
            EXPECT_EQ(lines(), after) << changes;
        }
        // Leaves the line as it was, so that the next sequence can be held against the same state.
        undo.undoCommand(1);
    }
}

TEST_F(UndoHistory, KeysComeAndGoWithTheirObjects)
{
    const auto count = [&] {
        return ZrDbObjectPointer<ZrDbDictionary>(database.namedObjectsDictionaryId())->numEntries();
    };
    const auto find = [&] {
        ZrDbObjectId id;
        ZrDbObjectPointer<ZrDbDictionary>(database.namedObjectsDictionaryId())->getAt(L"Plans", id);
        return id;
    };
    const auto add = [&] {
        ZrDbObjectId id;
        step(L"ADD", [&] {
            auto* const plans = new ZrDbDictionary;
            const ZrDbObjectPointer<ZrDbDictionary> all(database.namedObjectsDictionaryId(), ZrDb::kForWrite);
            EXPECT_EQ(all->setAt(L"Plans", plans, id), Zorv::eOk);
            // The new dictionary is still open after setAt() and is closed within the step.
            plans->close();
        });
        return id;
    };
    const int before = count();
    const ZrDbObjectId first = add();
    undo.undoCommand(1);
    EXPECT_EQ(count(), before);
    EXPECT_TRUE(find().isNull());
    undo.redoCommand(1);
    EXPECT_EQ(find(), first);
    undo.undoCommand(1);
    const ZrDbObjectId second = add(); // in its place
    EXPECT_EQ(find(), second);
    // The key is taken this time, so the entry is replaced and the count stays at before + 1; one
    // undo must give the key back to the second object.
    const ZrDbObjectId third = add();
    EXPECT_EQ(find(), third);
    EXPECT_EQ(count(), before + 1);
    undo.undoCommand(1);
    EXPECT_EQ(find(), second);
    undo.undoCommand(1);
    EXPECT_EQ(count(), before);
    // The second and third adds come again. The first one is out of reach since the second was
    // made after its undo.
    undo.redoCommand(2);
    EXPECT_EQ(find(), third);
}

TEST_F(UndoHistory, TransactionsEndTogetherOrLeaveNothing)
{
    ZrDbImpTransactionManager transactions(&undo);
    const ZrDbObjectId id = addLine(0, 0, 1, 0);
    for (const int control : {2, 0}) { // an abort works whatever UNDO says
        undo.setControlFlag(control);
        const auto moveTo = [&](double x) {
            ZrDbObject* object = nullptr;
            ASSERT_EQ(transactions.getObject(object, id, ZrDb::kForWrite), Zorv::eOk);
            ZrDbLine::cast(object)->setEndPoint({x, 0, 0});
        };
        const auto endX = [&] {
            ZrDbObject* object = nullptr;
            EXPECT_EQ(transactions.getObject(object, id, ZrDb::kForRead), Zorv::eOk);
            return ZrDbLine::cast(object)->endPoint().x;
        };
        transactions.startTransaction();
        moveTo(2);
        transactions.startTransaction();
        moveTo(3);
        transactions.startTransaction();
        moveTo(4);
        addLine(7, 7, 8, 8);
        transactions.endTransaction();
        // The innermost transaction ended with x at 4 and a line added, but only into the one
        // around it. Aborting that one takes back 4, 3 and the line, which leaves the 2 of the
        // outermost.
        transactions.abortTransaction(); // with the one that had ended inside it
        EXPECT_EQ(endX(), 2);
        moveTo(5);
        ZrDbObject* other = nullptr;
        // The transaction keeps the line open for writing until it ends, so opening it from
        // outside is refused.
        EXPECT_EQ(zrdbOpenObject(other, id, ZrDb::kForRead), Zorv::eOpenForWrite);
        transactions.abortTransaction();
        EXPECT_EQ(lines(), (Lines{{0, 0, 1, 0}}));

        transactions.startTransaction();
        moveTo(6);
        transactions.endTransaction();
        EXPECT_EQ(lines(), (Lines{{0, 0, 6, 0}}));
        // Puts the end back to 1, where the second pass expects to find it.
        moveEnd(id, 1, 0);
    }
    EXPECT_EQ(transactions.endTransaction(), Zorv::eNoActiveTransactions);
}

TEST_F(UndoHistory, NamedVariablesOfADrawingAreTakenBackToo)
{
    ZrRxVariable* const frame = ZrRxVariablesDictionary::get()->getVariable(L"FRAME");
    const auto read = [] { return ZrRxVariablesDictionary::getInt16(L"FRAME", -1); };
    ZrDbDatabase other(true, true);
    resbuf value{nullptr, RTSHORT, {}};
    value.value.shortValue = 1;
    zrdbHostApplicationServices()->setWorkingDatabase(&database);
    step(L"FRAME", [&] { ASSERT_EQ(frame->setValue(value), Zorv::eOk); });
    EXPECT_EQ(read(), 1);
    // The working database decides which drawing a named variable is read from, so it is set
    // before each read. The other drawing still has 3, which shows that the 1 went to the first
    // drawing alone.
    zrdbHostApplicationServices()->setWorkingDatabase(&other);
    EXPECT_EQ(read(), 3);
    zrdbHostApplicationServices()->setWorkingDatabase(&database);
    ASSERT_EQ(undo.undoCommand(1), Zorv::eOk);
    EXPECT_EQ(read(), 3);
    zrdbHostApplicationServices()->setWorkingDatabase(nullptr);
    EXPECT_EQ(frame->setValue(value), Zorv::eNoDatabase);
}
