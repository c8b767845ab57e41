namespace Vantrel.Protocol;

/// <summary>Checks file names for all systems, since packages, designs and maps are exchanged between them.</summary>
public static class PortableName
{
    private const int MaxLength = 200;

    /// <summary>Visible characters that Windows does not allow in file names.</summary>
    public static readonly char[] ForbiddenLetters = ['<', '>', ':', '"', '/', '\\', '|', '?', '*'];

    /// <summary>Device names that Windows reserves, with any extension.</summary>
    private static readonly string[] Devices =
        ["CON", "PRN", "AUX", "NUL", .. Enumerable.Range(1, 9).SelectMany(n => new[] { $"COM{n}", $"LPT{n}" })];

    /// <summary>Whether this names a single file or folder, without a path, and is valid on Windows, too.</summary>
    public static bool IsValid(string name) =>
        name.Length is > 0 and <= MaxLength && !name.Any(static c => char.IsControl(c) || ForbiddenLetters.Contains(c)) && name[^1] is not ('.' or ' ') && !IsDevice(name);

    public static bool IsDevice(string name) => Devices.Contains(name.Split('.')[0].TrimEnd(), StringComparer.OrdinalIgnoreCase);
}
