using System.Runtime.InteropServices;

namespace Vantrel.Engine;

/// <summary>What the game needs of a Linux system and cannot bring along. Windows has all of it.</summary>
public static class SystemLibraries
{
    /// <summary>One library of each row has to be there; the packages are those of its first. Without a window only the first row is needed.</summary>
    private static readonly (string[] Files, string Debian, string Fedora)[] Needed =
    [
        (["libfontconfig.so.1"], "libfontconfig1", "fontconfig"),
        (["libX11.so.6", "libwayland-client.so.0"], "libx11-6", "libX11"),
        (["libGL.so.1", "libEGL.so.1"], "libgl1", "mesa-libGL"),

        // .NET knows no newer ones. Fedora calls their package otherwise in each version, but finds it by the file.
        (["libssl.so.3", "libssl.so.1.1"], "libssl3", "\"libssl.so.3()(64bit)\"")
    ];

    /// <summary>One line on what is missing and how to get it, or null. It names what a window needs in any case, so that nobody is asked twice.</summary>
    public static string? DescribeMissing(bool hasWindow = true)
    {
        if (!OperatingSystem.IsLinux())
            return null;

        var missing = Needed.Where(static library => !library.Files.Any(static file => NativeLibrary.TryLoad(file, out _))).ToList();
        return missing.Count == 0 || !hasWindow && missing[0] != Needed[0] ? null :
            $"The system lacks {string.Join(", ", missing.Select(static library => library.Files[0]))}. " +
            $"Install what is missing with 'sudo apt install {string.Join(' ', missing.Select(static library => library.Debian))}' or 'sudo dnf install {string.Join(' ', missing.Select(static library => library.Fedora))}'.";
    }
}
