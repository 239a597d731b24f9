#pragma once

/// Stops this program before one of its next file operations, as a power cut would, or has the disk refuse.
/// The system calls of the whole test program go through here.
namespace savecrash {

/// Dies before the operation of this number, from 1; 0 for never. Starts counting anew.
void DieBefore(int operation);
/// The disk is full after so many more bytes; −1 for never.
void FullAfter(long bytes);
/// The disk refuses to flush a folder, the one of this number from now on, from 1; 0 for never.
void RefuseFlush(int folder);
/// Whoever writes waits until this is taken back.
void Stall(bool stalls);
/// The disk refuses so many looks into opened worlds, from the one of this number on, from 1. Starts counting
/// anew.
void Refuse(int look, int count);
int Looks(); ///< since counting began

} // namespace savecrash
