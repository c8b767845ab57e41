/*
 * Looks options up in the argument list at each call: the word after an option is its value, even
 * if another option.
 */
using System.Globalization;

namespace Vantrel.Bench;

/// <summary>The options on the command line.</summary>
public sealed class Options(string[] args)
{
    public bool Has(string option) => args.Contains(option);

    public string? Text(string option) => args.SkipWhile(word => word != option).Skip(1).FirstOrDefault();

    public double Number(string option, double usual) => Text(option) is { } text ? double.Parse(text, CultureInfo.InvariantCulture) : usual;
}
