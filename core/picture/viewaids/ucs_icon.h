// The small figure in each viewport that shows where the user's coordinate system begins and how it lies.
#pragma once

void showUcsIcons(); // before a picture is painted

void ucsIconCmd();
