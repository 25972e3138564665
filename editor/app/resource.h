/*
 * Defines the number by which code refers to a dialog template.
 */
#pragma once

#define IDD_EDITOR_MAIN 102
