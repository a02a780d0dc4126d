#pragma once

void promptForCommand(); // "Command:", unless it already stands there
bool isQuestionShown();  // what is asked now stands on the line, and nothing behind it
