#pragma once

/// Stops this program before one of its next file operations, as a power cut would, or makes the disk refuse
/// them. The whole test program's system calls pass through here.
namespace savecrash {

/// Ends the program before the operation with this number, counted from 1; 0 for never. Restarts the count.
void DieBefore(int operation);
/// Fills up the disk after this many more bytes; −1 for never.
void FullAfter(long bytes);
/// Makes the disk refuse to flush a folder: the one with this number from now on, counted from 1; 0 for
/// never.
void RefuseFlush(int folder);
/// Makes every write wait until this is taken back.
void Stall(bool stalls);
/// Makes the disk refuse `count` accesses to opened worlds, beginning with number `look`, counted from 1.
/// Restarts the count.
void Refuse(int look, int count);
int Looks(); ///< accesses since the count was restarted

} // namespace savecrash
