using System.Runtime.InteropServices;

namespace Vantrel.Engine;

/// <summary>
/// Windows offers help with the keyboard to whoever taps Shift five times or holds it down, as players do all the time. While the
/// game has the focus it does not ask. Help that is switched on stays on.
/// </summary>
internal static unsafe partial class KeyboardAids
{
    private const uint IsOn = 1, HasShortcut = 4, AsksFirst = 8;

    /// <summary>Sticky, filter and toggle keys: the number that asks for their record, and its length. The next number sets it.</summary>
    private static readonly (uint Get, int Length)[] Aids = [(0x3A, 2), (0x32, 6), (0x34, 2)];

    /// <summary>As the player has them.</summary>
    private static readonly uint?[] Before = new uint?[Aids.Length];

    public static void KeepQuiet() => Change(static (aid, flags) =>
    {
        if (Before[aid] is not null || (flags & IsOn) != 0)
            return flags;

        Before[aid] = flags;
        return flags & ~(HasShortcut | AsksFirst);
    });

    public static void GiveBack() => Change(static (aid, flags) =>
    {
        uint before = Before[aid] ?? flags;
        Before[aid] = null;
        return before;
    });

    private static void Change(Func<int, uint, uint> newFlags)
    {
        if (!OperatingSystem.IsWindows())
            return;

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
