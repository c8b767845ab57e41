using System.Text.Json;

namespace Vantrel.AllTests;

/// <summary>How long each class took the last time. It decides what starts first, never what runs together.</summary>
internal sealed class Durations(string path)
{
    private const double DefaultSeconds = 3;

    private readonly Dictionary<string, double> _seconds = File.Exists(path) ? JsonSerializer.Deserialize<Dictionary<string, double>>(File.ReadAllBytes(path))! : [];

    public double Expect(Batch batch) => batch.Classes.Sum(name => _seconds.GetValueOrDefault(name, DefaultSeconds));

    public void Keep(IReadOnlyDictionary<string, double> measured)
    {
        foreach ((string name, double seconds) in measured)
            _seconds[name] = seconds;
        File.WriteAllBytes(path, JsonSerializer.SerializeToUtf8Bytes(_seconds));
    }
}
