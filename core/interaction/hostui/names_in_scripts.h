// In scripts a blank ends an answer, but names hold some, too: no file is touched that has but the begin of
// the name that was meant.
#pragma once

#include "application/FailureText.h"
#include "runtime/ZrString.h"

// What a command asks behind the name before it ends.
struct LastAnswers {
    unsigned count = 0;    // 1: a number or an option, 2: twice yes or no
    ZrString options = {}; // of these questions
};

struct AskedFile {
    ZrString extensions;      // between semicolons
    ZrString offered;         // by the question
    bool isWritten = false;   // else it is there
    bool endsCommand = false; // no other answer follows
    LastAnswers lastAnswers = {};
};

// False: what follows may belong to the name or not, and the script hears it.
bool completeFileName(ZrString& name, const AskedFile& file);

// The same for a new name of any kind: a number behind it may belong to it where the name begins the line.
bool isWholeName(const ZrString& name);

// What a script may say behind the name of something that is there, other than the next command.
struct BehindName {
    enum class Answer { None, One, Place }; // a new name, say, or where it goes
    Answer answer = Answer::None;
    ZrString options = {};  // of the question that comes then
    bool asksFirst = false; // at times, whether it shall be done
};
// The same for things that are there: without "Plan 2" or "Plan old" nothing happens to "Plan".
bool isWholeKnownName(const ZrString& names, const BehindName& next = {});
// The same where no answer follows but whether something is replaced: a command's name may belong to it, too.
bool isWholeLastName(const ZrString& name);

// Some questions come only at times: a drawing has no name yet, a symbol has got another attribute. Who wrote
// the script or program hasn't answered them, and his next command is neither that name …
FailureText whyNoName(const ZrString& typed);
// … nor that text, of which some begin as a command does, but none with "_".
FailureText whyNoText(const ZrString& typed);

// Others always come, and who has left the answer out hears that ERASE ALL is a file now.
void tellIfCommand(const ZrString& typed);
// Behind an Enter too many, which has begun the last command again, that is no file: the next command begins.
bool refusesNextCommand(const ZrString& typed);
// Nor is an expression that sets or draws something: the command ends before it asks, so that it runs once.
bool leavesToExpression();

ZrString answersLeft(); // of a command that was refused: nothing once the next one begins

// The first file of these types, between semicolons, among answers: what a script leaves out hasn't written
// it, and an old one isn't what it means. Without a folder or an ending a drawing's name may be that of a
// block.
void missFilesIn(const ZrString& answers, const ZrString& extensions);
// The same for a command that asks last where it writes, until it has done so.
void missFilesAhead(const ZrString& extensions);
