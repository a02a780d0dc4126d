// What is put right while somebody types, as soon as a word has ended. Each is a step that he can take back.
#pragma once

class IPE_Editor;

// A mark and a blank, or a tab, begin a list.
void beginTypedList(IPE_Editor& editor);

void correctTypedWord(IPE_Editor& editor); // the letter before the caret has ended it
