// The small figure in each viewport that shows where the user's coordinate system begins and how it lies.
#pragma once

class ZrDisplay;

void showUcsIcons(ZrDisplay& display); // before a picture is painted

void ucsIconCmd();
