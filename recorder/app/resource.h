/*
 * Defines the resource number that identifies the dialog of the recorder panel.
 */
#pragma once

#define IDD_RECORDER_PANEL 21002
