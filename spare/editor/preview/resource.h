#pragma once

#define IDD_COLOUR_SWATCH 266
