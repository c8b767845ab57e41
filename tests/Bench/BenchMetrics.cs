using System.Globalization;

namespace Vantrel.Bench;

/// <summary>Measured values, printed as <c>name value unit</c>, one a line, for people and for scripts.</summary>
public sealed class BenchMetrics(string scene)
{
    public void Add(string name, double value, string unit) =>
        Console.WriteLine(string.Create(CultureInfo.InvariantCulture, $"{scene}.{name} {value:0.###} {unit}").TrimEnd());

    /// <summary>Adds the mean, the median and the 99th percentile.</summary>
    public void AddSpread(string name, List<double> values, string unit)
    {
        if (values.Count == 0)
            return;

        values.Sort();
        Add(name + ".mean", values.Average(), unit);
        Add(name + ".median", values[values.Count / 2], unit);
        Add(name + ".p99", values[(int)(values.Count * 0.99)], unit);
    }
}
