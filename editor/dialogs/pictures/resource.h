/*
 * Defines the number that identifies the picture view's dialog resource.
 */
#pragma once

#define IDD_PICTURE_VIEW 478
