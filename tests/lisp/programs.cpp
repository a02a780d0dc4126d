/*
 * Runs short list programs in an interpreter without a drawing and compares what they give as
 * text. A program's text is read into forms, the forms are evaluated in order, and the outcome, be
 * it a value, a fault in reading or a failure in running, becomes one string, so that tables can
 * hold programs beside plain expectations. A program normally gets an interpreter of its own, so
 * definitions don't pass from row to row. Tests that watch an interpreter at work set its hooks
 * before they evaluate and ask it for symbols or failures afterwards. Some programs also write
 * files in the temporary folder, which are removed again.
 */
#include "lisp/interpreter.h"

#include <filesystem>
#include <fstream>
#include <gtest/gtest.h>
#include <unistd.h>

#include "runtime/utf8.h"

using namespace zr::lisp;

namespace
{
// The value as a program would write it, or the reason of its failure.
std::string result(const ZrString& text, const ZrString& file = L"")
{
    // Lives for one call, which is why rows may reuse names such as F, L and A: nothing set by one
    // program is there for the next.
    Interpreter interpreter;
    ListBuilder forms;
    const Reading reading = interpreter.read(text, forms, file);
    // Nothing runs unless the whole text could be read. "(list 1))" is wrong, since no further
    // text could mend it, while "(list 1 (list 2)" is unfinished, since more may follow.
    if (reading.state != Reading::State::Done)
        return (reading.state == Reading::State::Wrong ? "wrong in line " : "unfinished since line ") +
               std::to_string(reading.line);
    // The value is that of the last form: "(+ 1 2 3) (- 5) (* 2 1.5)" gives 3.0. Earlier forms
    // count by what they leave behind.
    const Value value = interpreter.evaluateAll(forms.take());
    // The value says no more than that it failed. The reason has to be fetched from the
    // interpreter while that still exists.
    return zr::toUtf8(value.isFailure() ? L"failed: " + interpreter.takeFailure().reason : toText(value));
}
} // namespace

// Names are read in capitals, so '(a b) comes back as (A B), while texts keep their letters. Many
// rows wrap their calls in LIST, because a row can show just one value.
TEST(ListPrograms, AreEvaluated)
{
    // The rows with APPEND guard lists that have two holders: L grows to (1 2 3 4) while M, which
    // held it before, stays (1 2), and a tail in M stays (3 4 5 6) when L gets its 7. A quoted
    // list in a function mustn't grow either, or the second (f) would give (1 2 2).
    const struct {
        const wchar_t* text;
        const char* value;
    } cases[] = {
        {L"(+ 1 2 3) (- 5) (* 2 1.5)", "3.0"},
        {L"(list (/ 7 2) (/ 7.0 2) (rem -7 3) (1- 0) (- 10 1 2))", "(3 3.5 -1 -1 7)"},
        {L"(+ 2147483647 1)", "2147483648.0"}, // no wrapped numbers
        {L"(/ -2147483648 -1)", "2147483648.0"},
        {L"(list 5400003.5 0.1234567891 (/ 1.0 3) 1e-7 1e300 0.0)",
         "(5400003.5 0.1234567891 0.3333333333333333 1e-07 1e+300 0.0)"}, // read back as the same
        {L"(list (expt 2 10) (sqrt 16) (fix 2.9) (abs -3) (gcd 12 18) (lsh 1 4) (logand 7 3))",
         "(1024 4.0 2 3 6 16 3)"},
        {L"(list (< 1 2 3) (< 1 3 2) (= \"a\" \"a\") (/= 1 1.0) (> \"b\" \"a\"))", "(T nil T nil T)"},
        {L"'(a \"b\\n\\\"\" 1.0 (2 . 3) (4 5 . 6) nil)", "(A \"b\\n\\\"\" 1.0 (2 . 3) (4 5 . 6) nil)"},
        {L"(setq a 1 b (+ a 1)) ; note\n (list a b ;| a\n longer one |; A)", "(1 2 1)"},
        {L"(cadr '(1 2 3)) (cdr '(1 . 2)) (caddr '(1 2 3))", "3"},
        {L"(list (nth 1 '(a b)) (nth 9 '(a)) (last '(1 2)) (assoc 2 '((1 . a) (2 . b))) (member 2 '(1 2 3)))",
         "(B nil 2 (2 . B) (2 3))"},
        {L"(append '(1) '(2 3) nil '(4)) ", "(1 2 3 4)"},
        {L"(subst 'x 'b '(a b c b))", "(A X C X)"},
        {L"(defun f (x / y) (setq y (* x 2)) y) (setq y 5) (list (f 4) y)", "(8 5)"},
        {L"(defun f () z) (defun g (z) (f)) (g 7)", "7"}, // who calls lends its names
        {L"(mapcar '(lambda (a b) (+ a b)) '(1 2 3) '(10 20))", "(11 22)"},
        {L"(setq twice '(lambda (a) (* 2 a))) (twice 4)", "8"},
        {L"(apply 'max '(3 9 2))", "9"},
        {L"(setq i 0 s nil) (while (< i 3) (setq s (cons i s) i (1+ i))) (foreach x s (setq i x)) (list s i)",
         "((2 1 0) 0)"},
        {L"(cond ((= 1 2) 'a) ((+ 1 1)) (t 'c))", "2"},
        {L"(list (and 1 2) (and) (or nil nil) (if nil 1) (not nil))", "(T T nil nil T)"},
        {L"(list (substr \"house\" 2 3) (substr \"ab\" 5) (strcase \"aB\") (strlen \"abc\" \"d\") (atoi "
         L"\"12x\"))",
         "(\"ous\" \"\" \"AB\" 4 12)"},
        {L"(list (equal '(1 2.0) '(1.0 2)) (equal 1.0 1.01 0.1) (eq '(1) '(1)) (type 1) (type \"\"))",
         "(T T nil INT STR)"},
        {L"(sort-list '((2 a) (1 b) (2 c) (0 d)) '(lambda (x y) (< (car x) (car y))))",
         "((0 D) (1 B) (2 A) (2 C))"},
        {L"(defun f (x) (/ 6 x)) (list (try-call 'f '(2)) (try-call 'f '(0)) (try-call 'f '(0) 'strlen))",
         "(3 nil 36)"},
        {L"(close (open \"/tmp/zorv-lisp-test.a\" \"w\")) (list (list-files \"/tmp\" \"zorv-lisp-*\") "
         L"(delete-file \"/tmp/zorv-lisp-test.a\") (delete-file \"/tmp/zorv-lisp-test.a\") (delete-file "
         L"\"/tmp\"))",
         "((\"zorv-lisp-test.a\") T nil nil)"},
        {L"(read \"(a b)\") (eval (read \"(+ 1 2)\"))", "3"},
        {L"(setq l (list 1 2) m l) (setq l (append l '(3))) (setq l (append l '(4))) (list l m)",
         "((1 2 3 4) (1 2))"},
        {L"(setq l (list 1 2)) (setq l (append l '(3))) (setq l (append l '(4))) (setq m (cdr l) l (append l "
         L"'(5)))"
         L" (setq m nil l (append l '(6)) m (cddr l) l (append l '(7))) (list l m)",
         "((1 2 3 4 5 6 7) (3 4 5 6))"},
        {L"(setq l (list 1 2)) (setq l (append l l)) (setq l (append l (progn (setq l nil) '(5)))) l",
         "(1 2 1 2 5)"},
        {L"(defun f (/ l) (setq l '(1)) (setq l (append l '(2)))) (f) (f)", "(1 2)"},
    };
    // The program goes along as the message, since the rows share one line of code.
    for (const auto& each : cases)
        EXPECT_EQ(result(each.text), each.value) << zr::toUtf8(each.text);
}

// Rows in UTF-8 had made older lists unreadable for the programs that they come from.
TEST(ListPrograms, AddToFilesInTheirEncoding)
{
    using namespace std::string_literals;
    // The number of the process keeps two runs at the same time apart.
    const std::string path = testing::TempDir() + "zorv-list-" + std::to_string(getpid());
    // Bytes before and after "ö" is added. UTF-8 stays UTF-8, and so does an empty file. A lone FC
    // can't be UTF-8, so the row gets the single byte F6 and the file's own CR LF. FF FE begins
    // UTF-16 with two bytes a character. That row needs the suffix s, because a plain literal
    // would end at its first zero.
    const struct {
        std::string before, after;
    } cases[] = {
        {"", "\xC3\xB6\n"},
        {"\xC3\xBC\n", "\xC3\xBC\n\xC3\xB6\n"},
        {"\xFC\r\n", "\xFC\r\n\xF6\r\n"},
        {"\xFF\xFE\xFC\0\r\0\n\0"s, "\xFF\xFE\xFC\0\r\0\n\0\xF6\0\r\0\n\0"s},
    };
    // Opens for appending, writes one row and gives what CLOSE answers, which is nil when all went
    // well.
    const auto add = [&](const char* row) {
        return result(
            zr::fromUtf8("(setq f (open \"" + path + "\" \"a\")) (write-line \"" + row + "\" f) (close f)"));
    };
    for (const auto& each : cases) {
        // The stream is a temporary, so it is closed at the end of this statement and its bytes
        // are in the file before the program opens it.
        std::ofstream(path, std::ios::binary) << each.before;
        EXPECT_EQ(add("ö"), "nil");
        std::ifstream file(path, std::ios::binary);
        EXPECT_EQ(std::string(std::istreambuf_iterator<char>(file), {}), each.after);
    }
    // The lone FC marks an older encoding again, and that has no λ. The row has to be refused with
    // a reason instead of being written in another encoding or as a substitute.
    std::ofstream(path) << "\xFC\n";
    EXPECT_TRUE(add("λ").starts_with("failed: WRITE-LINE: The file is in an older encoding"));
    std::filesystem::remove(path);
}

// Two jobs that list the same folder.
TEST(ListPrograms, AddWholeLinesToAFileThatOthersAddTo)
{
    const std::string path = testing::TempDir() + "zorv-shared-" + std::to_string(getpid());
    // F and G are open on the same file at once. "lamp;" is half a line when G writes its own, so
    // F has to keep it until WRITE-LINE ends it; otherwise "lamp;12.5" would appear. The 2000
    // rounds make 24,000 bytes, which fill a buffer of a few thousand several times.
    result(zr::fromUtf8("(setq f (open \"" + path + "\" \"a\") g (open \"" + path +
                        "\" \"a\")) (repeat 2000 (princ \"lamp;\" f) (write-line \"12.5\" g) "
                        "(write-line \"3\" f)) (close f) (close g)"));
    std::ifstream file(path);
    for (std::string line; std::getline(file, line);)
        ASSERT_TRUE(line == "lamp;3" || line == "12.5") << line;
    std::filesystem::remove(path);
}

// A built-in function puts its own name before the reason, and a failure inside a defined one gets
// "In F:".
TEST(ListPrograms, TellWhyTheyFail)
{
    const struct {
        const wchar_t* text;
        const char* reason;
    } cases[] = {
        {L"(+ 1 \"a\")", "failed: +: \"a\" isn't a number"},
        {L"(/ 1 0)", "failed: /: Nothing can be divided by 0"},
        {L"(nonsense 1)", "failed: There is no function NONSENSE"},
        {L"(1 2)", "failed: 1 isn't a function"},
        {L"(defun f (/ list) (list 1)) (f)",
         "failed: In F: LIST is a variable here, and hides any function of that name"},
        {L"(apply t nil)", "failed: APPLY: T isn't a function"},
        {L"(defun f (a) a) (f)", "failed: F takes 1 arguments, not 0"},
        {L"(list (chr 0))", "failed: CHR: 0 isn't the number of a character"},
        {L"(nth -1 '(1))", "failed: NTH takes a whole number from 0 on and a list"},
        {L"(car)", "failed: CAR needs more arguments"},
        {L"(setq t 1)", "failed: SETQ: T can't be set"},
        {L"(defun f () (+ 1 (f))) (f)", "failed: In F: Functions call each other without end"},
        {L"(setq f (open \"/dev/full\" \"w\")) (write-line \"text\" f) (close f)",
         "failed: CLOSE: The file can't be written"},
        {L"(list 1 (list 2)", "unfinished since line 1"},
        {L"\n\"text\n", "unfinished since line 2"},
        {L"(setq a 1)\n(defun b ()\n(if a\n(list 1)\n(defun c () 1)", "unfinished since line 2"},
        {L"(list 1))", "wrong in line 1"},
        {L"\n'(1 . 2 3)", "wrong in line 2"},
    };
    for (const auto& each : cases)
        EXPECT_EQ(result(each.text), each.reason) << zr::toUtf8(each.text);
    // Reading has to give up at some depth. Without a limit, so many open lists could use up the
    // stack.
    EXPECT_EQ(result(ZrString(100000, L'(')), "wrong in line 1"); // nobody nests so deep
    // Programs may build lists much deeper than texts may nest. Comparing this one and giving it
    // up mustn't go down the stack level by level; the 1 shows that the program came through.
    EXPECT_EQ(result(L"(setq d nil) (repeat 1000000 (setq d (list d))) (equal d (list d)) 1"), "1");
}

TEST(ListPrograms, TellWhereTheyFail)
{
    const struct {
        const wchar_t* text;
        const char* reason;
    } cases[] = {
        {L"(setq a 1)\n(list a\n  (strcat \"x\" 5))", "hut.lsp, line 3: STRCAT: 5 isn't a text"},
        {L"(defun c:hut ()\n(wall nil))\n(defun wall (w)\n(foreach i '(1)\n(car 5)))\n(c:hut)",
         "hut.lsp, line 5, in WALL, called by C:HUT: CAR: 5 isn't a list"},
        {L"(defun c:hut ()\n(mapcar '(lambda (x)\n(nofun)) '(1)))\n\n(c:hut)",
         "hut.lsp, line 3, in C:HUT: There is no function NOFUN"},
        {L"\n(eval (list 'car 5))", "hut.lsp, line 2: CAR: 5 isn't a list"}, // which stands nowhere itself
    };
    for (const auto& each : cases)
        EXPECT_EQ(result(each.text, L"hut.lsp"), "failed: " + std::string(each.reason));
}

// F binds A to 5 and calls G with 6, where CAR fails. The hook has to run at that moment, while A
// still has its value.
TEST(ListPrograms, TidyUpWhileTheirVariablesHaveTheirValues)
{
    Interpreter interpreter;
    std::string seen;
    // The hook fails as well, which mustn't call it again: then `seen` would hold more than one
    // value.
    interpreter.onFailure = [&](const Failure&) {
        seen += zr::toUtf8(toText(interpreter.evaluate(Value(interpreter.symbol(L"A"))))) + ' ';
        interpreter.fail(L"a mistake of whoever tidies up");
    };
    ListBuilder forms;
    interpreter.read(L"(defun f (a) (g (1+ a))) (defun g (b) (car b)) (f 5)", forms);
    EXPECT_TRUE(interpreter.evaluateAll(forms.take()).isFailure());
    // Had F returned before, A would have been nil again.
    EXPECT_EQ(seen, "5 ") << "once, and before F has returned";
    // Marks that the hook has heard of the failure, so that whoever takes it needn't report it
    // once more.
    EXPECT_TRUE(interpreter.takeFailure().isTold);
}

TEST(ListPrograms, StopWhenTheUserWants)
{
    Interpreter interpreter;
    int questions = 0;
    // The interpreter keeps asking while it evaluates. Three answers are no and the fourth is yes,
    // which ends a loop that has no end of its own.
    interpreter.isStopped = [&] { return ++questions > 3; };
    ListBuilder forms;
    // Y is 1 outside and a local name of F, so it is nil while the loop runs.
    interpreter.read(L"(defun f (x / y) (while t)) (setq y 1) (f 2)", forms);
    EXPECT_TRUE(interpreter.evaluateAll(forms.take()).isFailure());
    // Stopping has to leave F in the ordinary way. Otherwise Y would keep the nil that it had
    // inside.
    EXPECT_EQ(toText(interpreter.symbol(L"y")->value), L"1"); // names have their values back
}
