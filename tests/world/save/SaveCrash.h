#pragma once

/// Simulates power cuts, and disks that are full, slow or faulty. Most file operations of the test program
/// pass through `SaveCrash.cpp`.
namespace savecrash {

/// Ends the program before the operation with this number, counted from 1; 0 for never. Only writes, flushes,
/// and renaming, linking or deleting files count. Restarts the count.
void DieBefore(int operation);
/// Fills up the disk after this many more bytes; −1 for never.
void FullAfter(long bytes);
/// Makes one of the next flushes of folders fail: 1 for the very next, 0 for none.
void RefuseFlush(int folder);
/// `Stall(true)` makes every write to a file wait until `Stall(false)`.
void Stall(bool stalls);
/// Looking for, opening or reading a file of an opened world fails `count` times, from the `look`-th time on;
/// 1 is the next. `Looks` starts again at 0.
void Refuse(int look, int count);
/// How often the game has tried to look for, open or read files of opened worlds since the last call of
/// `Refuse`.
int Looks();

} // namespace savecrash
