using System.IO.Hashing;
using System.Text;
using System.Text.Json;

namespace Vantrel.ContentBuilder;

/// <summary>The files of the guns that a vehicle can name.</summary>
public sealed class GunFolder(string folder)
{
    /// <summary>Values that change only looks: two games that differ in them may still play together.</summary>
    private static readonly string[] Looks = ["name", "firstName", "description", "paint"];

    private readonly SortedSet<string> _read = new(StringComparer.Ordinal);

    /// <param name="reference">Name of the gun as vehicles write it: "guns/75mm-l70".</param>
    public GunTypeFile Read(string reference)
    {
        string gun = Path.Combine(folder, $"{Path.GetFileName(reference)}.json");
        if (!File.Exists(gun))
            throw new ContentException($"The vehicle has the gun '{reference}', but there is no file {gun}.");

        _read.Add(gun);
        return SourceFile.Read<GunTypeFile>(gun);
    }

    /// <summary>
    /// The version of a vehicle: a hash made from its file and those of all guns that this object has read. Online rooms compare it to see whether
    /// all players have the same. Packages give their vehicles versions of their own.
    /// </summary>
    /// <param name="vehicle">The vehicle's file.</param>
    /// <param name="job">The version of the job that has made the numbers.</param>
    public uint VersionOf(string vehicle, int job)
    {
        var hash = new XxHash32(job);
        foreach (string file in _read.Prepend(vehicle))
            hash.Append(Encoding.UTF8.GetBytes(ValuesOf(file)));
        return hash.GetCurrentHashAsUInt32() & int.MaxValue;   // the workshop's versions have a sign
    }

    /// <summary>The values of a file without comments, white space and looks.</summary>
    private static string ValuesOf(string file)
    {
        using JsonDocument text = JsonDocument.Parse(File.ReadAllText(file), SourceFile.Reading);
        return string.Join('\n', text.RootElement.EnumerateObject().Where(static value => !Looks.Contains(value.Name, StringComparer.OrdinalIgnoreCase))
            .Select(static value => $"{value.Name}: {JsonSerializer.Serialize(value.Value)}"));
    }
}
