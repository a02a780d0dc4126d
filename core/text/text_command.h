// TEXT: lines of text, one below the other.
#pragma once

void textCmd();
