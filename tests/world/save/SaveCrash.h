#pragma once

/// Stops this program before one of its next file operations, as a power cut would, or has the disk refuse.
/// The system calls of the whole test program go through here.
namespace savecrash {

/// Dies before the operation of this number, from 1; 0 for never. Starts counting anew.
void DieBefore(int operation);
/// The disk is full after so many more bytes; −1 for never.
void FullAfter(long bytes);
int Operations(); ///< since counting began

} // namespace savecrash
