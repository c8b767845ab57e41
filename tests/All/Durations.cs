using System.Text.Json;

namespace Vantrel.AllTests;

/// <summary>Seconds that each class took in its last run. They decide the order of the batches, but not which classes share one.</summary>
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
