namespace Vantrel.Protocol;

/// <summary>Names that files can have on every system, as packages, designs and maps travel.</summary>
public static class PortableName
{
    private const int MaxLength = 200;

    /// <summary>Not allowed on Windows.</summary>
    public static readonly char[] ForbiddenLetters = ['<', '>', ':', '"', '/', '\\', '|', '?', '*'];

    /// <summary>Device names that Windows reserves, with any extension.</summary>
    private static readonly string[] Devices =
        ["CON", "PRN", "AUX", "NUL", .. Enumerable.Range(1, 9).SelectMany(n => new[] { $"COM{n}", $"LPT{n}" })];

    /// <summary>Whether this names a single file or folder, without a path, and is valid on every system.</summary>
    public static bool IsValid(string name) =>
        name.Length is > 0 and <= MaxLength && !name.Any(static c => char.IsControl(c) || ForbiddenLetters.Contains(c)) && name[^1] is not ('.' or ' ') && !IsDevice(name);

    public static bool IsDevice(string name) => Devices.Contains(name.Split('.')[0].TrimEnd(), StringComparer.OrdinalIgnoreCase);
}
