using System.Diagnostics;
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;

namespace Vantrel.Engine;

/// <summary>
/// Limits on the time and memory of scripts. They lie in native memory, because the interpreter's allocator reads them at every allocation.
/// </summary>
[StructLayout(LayoutKind.Sequential)]
internal unsafe struct LuaBudget
{
    /// <summary>Instructions between two checks of the clock.</summary>
    public const int InstructionsPerCheck = 1000;

    /// <summary>
    /// Instructions between two checks while a script has large strings or tables: a single instruction on one can take long, such as converting
    /// it to a number.
    /// </summary>
    private const int InstructionsPerLookIfLarge = 50;

    private const nuint LargeBlock = 1 << 20;

    private const nuint Limit = 512 << 20;

    /// <summary>Size limit of one memory block. It bounds the time of a single instruction, such as comparing two strings.</summary>
    private const nuint MaxBlockBytes = 64 << 20;

    private const nuint GrowthPerLook = 1 << 20;

    public nuint Used;

    /// <summary>
    /// True while the interpreter runs a script. Only then does the allocator apply its limits: anywhere else the resulting error
    /// would jump over frames of the .NET runtime.
    /// </summary>
    public bool IsScript;

    /// <summary>Time limit of the current call, as a timestamp of the stopwatch.</summary>
    public long Deadline;

    /// <summary>The coroutine that is running.</summary>
    public nint Running;

    private nuint _grown;
    private int _largeBlocks;

    public readonly bool HasRoom(nuint growth) => Used + growth <= Limit;

    public readonly bool IsLate => Stopwatch.GetTimestamp() > Deadline;

    /// <summary>
    /// Returns true once the time is up. From then on the hook runs before each instruction, so that a script cannot escape by
    /// catching the error.
    /// </summary>
    public bool CheckDeadline(nint l)
    {
        bool isLate = IsLate;
        int instructions = isLate ? 1 : _largeBlocks > 0 ? InstructionsPerLookIfLarge : InstructionsPerCheck;
        if (LuaNative.lua_gethookcount(l) != instructions)
            LuaNative.lua_sethook(l, LuaNative.lua_gethook(l), LuaNative.CountHook, instructions);
        return isLate;
    }

    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    public static void* Allocate(void* budget, void* block, nuint oldSize, nuint newSize)
    {
        var self = (LuaBudget*)budget;
        if (block is null)
            oldSize = 0;   // for a new block this is its purpose, not a size

        if (newSize == 0)
        {
            NativeMemory.Free(block);
            self->Used -= oldSize;
            if (oldSize >= LargeBlock)
                self->_largeBlocks--;
            return null;
        }

        if (newSize > oldSize && self->IsScript && !self->MayGrow(newSize, newSize - oldSize))
            return null;

        try
        {
            block = NativeMemory.Realloc(block, newSize);
        }
        catch (OutOfMemoryException)
        {
            return null;
        }
        self->Used += newSize - oldSize;
        self->CountLarge(oldSize, newSize);
        return block;
    }

    private void CountLarge(nuint oldSize, nuint newSize)
    {
        if (oldSize >= LargeBlock == newSize >= LargeBlock)
            return;
        _largeBlocks += newSize >= LargeBlock ? 1 : -1;
        if (_largeBlocks == 1)
            CheckDeadline(Running);
    }

    private bool MayGrow(nuint size, nuint growth)
    {
        _grown += growth;
        if (_grown > GrowthPerLook)
        {
            // Check the time here too: concatenating long strings takes few instructions and much time.
            _grown = 0;
            if (IsLate)
                CheckDeadline(Running);
        }
        return size <= MaxBlockBytes && HasRoom(growth);
    }
}
