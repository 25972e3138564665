/*
 * Defines a numeric resource id for code that includes it.
 */
#pragma once
#define IDS_PRODUCT_NAME 297
