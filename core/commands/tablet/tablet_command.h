#pragma once

void tabletCmd(); // TABLET
