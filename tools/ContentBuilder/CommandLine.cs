/*
 * Splits the arguments into plain words, read by position, and options, read by name with their
 * dashes; bad input ends in a ContentException.
 */
using System.Globalization;

namespace Vantrel.ContentBuilder;

/// <summary>The words after a command, and its options: "--name value".</summary>
public sealed class CommandLine
{
    private readonly Dictionary<string, string> _options = [];

    public CommandLine(string[] args)
    {
        var words = new List<string>();
        for (int i = 0; i < args.Length; i++)
        {
            // An option takes the next argument as its value, even one that starts with dashes. If
            // an option is repeated, the last value wins.
            if (!args[i].StartsWith("--"))
                words.Add(args[i]);
            else if (i + 1 < args.Length)
                _options[args[i]] = args[++i];
            else
                throw new ContentException($"{args[i]} needs a value after it.");
        }

        Words = words;
    }

    public IReadOnlyList<string> Words { get; }

    public string Word(int index, string usual) => index < Words.Count ? Words[index] : usual;

    public string? Text(string option) => _options.GetValueOrDefault(option);

    public int Number(string option, int fallback)
    {
        // The fallback stands in only for a missing option; a value that is not a whole number is
        // an error.
        if (!_options.TryGetValue(option, out string? text))
            return fallback;
        return int.TryParse(text, CultureInfo.InvariantCulture, out int number)
            ? number
            : throw new ContentException($"{option} takes a number, not '{text}'.");
    }
}
