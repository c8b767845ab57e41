using System.Runtime.InteropServices;

namespace Vantrel.Engine;

/// <summary>
/// Disables the shortcuts for Windows' keyboard aids while the game has the focus. Windows offers the aids to everybody who
/// presses Shift five times or holds it down, as players do all the time. Aids that are switched on stay on.
/// </summary>
internal static unsafe partial class StickyKeysGuard
{
    /// <summary>The disabled shortcuts are stored, too: a game that is killed cannot restore them, but its next run does.</summary>
    private const string TakenKey = "KEYBOARD_AIDS_TAKEN";

    /// <summary>Flags of an aid: whether it is on; and whether its shortcut is enabled, and asks the player first.</summary>
    private const uint IsOn = 1, Offer = 4 | 8;
    private const int BitsOfAid = 4;

    /// <summary>
    /// Sticky, filter and toggle keys: the system parameter that reads their record, and its length. The parameter with the next number
    /// sets the record.
    /// </summary>
    private static readonly (uint Get, int Length)[] Aids = [(0x3A, 2), (0x32, 6), (0x34, 2)];

    /// <summary>The shortcuts that the game has disabled and not yet restored, for all aids. Null until they are first read.</summary>
    private static uint? _taken;

    public static void KeepQuiet()
    {
        if (!OperatingSystem.IsWindows())
            return;

        uint before = (uint)KeyValueStore.Shared.GetInt(TakenKey), taken = _taken ?? before;
        Change((aid, flags) =>
        {
            if ((flags & IsOn) != 0)
                return flags;

            taken |= (flags & Offer) << aid * BitsOfAid;
            return flags & ~Offer;
        });
        _taken = taken;
        if (taken != before)
            KeyValueStore.Shared.Set(TakenKey, (int)taken);
    }

    public static void GiveBack()
    {
        if (!OperatingSystem.IsWindows() || _taken is not { } taken)
            return;

        Change((aid, flags) => flags | taken >> aid * BitsOfAid & Offer);
        _taken = 0;
    }

    /// <summary>Restores the shortcuts for good.</summary>
    public static void End()
    {
        GiveBack();
        if (OperatingSystem.IsWindows())
            KeyValueStore.Shared.Delete(TakenKey);
    }

    private static void Change(Func<int, uint, uint> newFlags)
    {
        uint* record = stackalloc uint[6];
        for (int aid = 0; aid < Aids.Length; aid++)
        {
            uint size = record[0] = (uint)Aids[aid].Length * sizeof(uint);
            if (!SystemParametersInfo(Aids[aid].Get, size, record, 0) || newFlags(aid, record[1]) is var flags && flags == record[1])
                continue;

            record[1] = flags;
            SystemParametersInfo(Aids[aid].Get + 1, size, record, 0);
        }
    }

    [LibraryImport("user32", EntryPoint = "SystemParametersInfoW")]
    [return: MarshalAs(UnmanagedType.Bool)]
    private static partial bool SystemParametersInfo(uint action, uint size, uint* record, uint storing);
}
