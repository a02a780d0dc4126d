// TEXT: lines of text, one below the other. ATTDEF: patterns of texts that each reference of a block fills
// in.
#pragma once

void textCmd();        // TEXT: programs and scripts give it one line
void oneTextCmd();     // -TEXT
void linesOfTextCmd(); // DTEXT
void ccATTDEF();
void cchATTDEF();   // the same questions
void textEditCmd(); // changes texts that the user picks
