// Asks for a number by the number of the question's message, which shows the value. Enter keeps it.
#pragma once

// False: cancelled.
bool askNumber(unsigned question, int& value, int least, int most);
bool askNumber(unsigned question, double& value, unsigned control = 0); // InputControl, such as NotZero
