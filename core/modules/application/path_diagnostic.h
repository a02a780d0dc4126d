// Tries out what a file in the current folder asks for, line by line, and reports beside it.
#pragma once

// Reads "pathtest.in1", where lines that begin with "#" are comments, and writes "pathtest.out". No operation
// is known today: the first one ends the work.
void exercise_file_object();
