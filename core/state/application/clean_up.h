// Functions that run when the program ends, the last registered first. Each is registered once.
#pragma once

void cleanup_add_entry(void (*function)());
void cleanup_remove_entry(void (*function)());
void cleanup();       // runs them and empties the list
void gfree(int flag); // the same at the program's end; 0: nothing
