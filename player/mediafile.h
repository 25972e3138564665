// Plays films, sounds and pictures that aren't recordings, with the program that Windows has for them.
#pragma once

#include "framework/text.h"

// Returns true only for a file on a disk with one of the MediaTypes. Windows would start anything else,
// even a program for the address of an unknown scheme.
bool IsMediaFile(const CString& path);
// Returns the message for a file that can't be played.
CString DescribeUnplayable(const CString& path);
// Tells the user if the file can't be played. Also returns false if the user cancels because the disk doesn't
// respond.
bool PlayMediaFile(const CString& path);
