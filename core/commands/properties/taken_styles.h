#pragma once

void changeStylesCommand(); // OPTCHPROP: objects take other styles
