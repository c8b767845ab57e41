namespace Vantrel.Protocol;

/// <summary>Which names a file can have on every system: packages, designs and maps travel.</summary>
public static class PortableName
{
    private const int MaxLength = 200;

    /// <summary>Windows refuses them.</summary>
    public static readonly char[] ForbiddenLetters = ['<', '>', ':', '"', '/', '\\', '|', '?', '*'];

    /// <summary>Names that Windows keeps for devices, whatever ending follows.</summary>
    private static readonly string[] Devices =
        ["CON", "PRN", "AUX", "NUL", .. Enumerable.Range(1, 9).SelectMany(n => new[] { $"COM{n}", $"LPT{n}" })];

    /// <summary>Whether it names one file or folder, right where one looks for it, and the same everywhere.</summary>
    public static bool IsValid(string name) =>
        name.Length is > 0 and <= MaxLength && !name.Any(static c => char.IsControl(c) || ForbiddenLetters.Contains(c)) && name[^1] is not ('.' or ' ') && !IsDevice(name);

    public static bool IsDevice(string name) => Devices.Contains(name.Split('.')[0].TrimEnd(), StringComparer.OrdinalIgnoreCase);
}
