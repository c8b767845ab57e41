using System.Text;
using System.Text.RegularExpressions;

namespace Vantrel.Engine;

/// <summary>
/// The full source of one program for the driver: keywords, parameters, and the files with all includes. It remembers the origin of each
/// line, because drivers disagree about line numbers of joined files.
/// </summary>
internal sealed partial class ShaderSource
{
    /// <summary>Limit on the files of one program. Each may include the next, and thousands would exhaust the stack, which ends the game.</summary>
    private const int MaxFiles = 1000;

    private readonly StringBuilder _text = new();
    private readonly List<string> _origins = [""];
    private readonly IShaderFiles _files;

    public ShaderSource(Shader shader, string file, IEnumerable<string> defines)
    {
        _files = shader.Files ?? Shaders.BuiltIn;
        AddLine("#version 440 core", "version");
        foreach (string define in defines)
            AddLine($"#define {define} 1", define);
        foreach (string line in shader.Layout.Declaration.Split('\n'))
            AddLine(line, $"parameters of {shader.Name}");
        Include(file, from: shader.Name);
    }

    /// <summary>Every file that is part of the source.</summary>
    public HashSet<string> Files { get; } = [];
    public string Text => _text.ToString();

    /// <summary>Replaces the line numbers in a driver's message with file names and their lines.</summary>
    public string Explain(string driverMessage)
    {
        var lines = new List<string>();
        foreach (string line in driverMessage.Split('\n', StringSplitOptions.RemoveEmptyEntries | StringSplitOptions.TrimEntries))
        {
            Match match = DriverLine().Match(line);
            bool isKnown = int.TryParse(match.Groups["line"].ValueSpan, out int number) && number > 0 && number < _origins.Count;
            lines.Add(isKnown ? $"{_origins[number]}: {match.Groups["message"].Value}" : line.TrimEnd('\0'));
        }

        return string.Join('\n', lines);
    }

    // "0:18(12): error: …", "0(18) : error C1008: …" and "ERROR: 0:18: …" all speak of line 18.
    [GeneratedRegex(@"^(?:ERROR: |WARNING: )?\d+[:(](?<line>\d+)\)?(?:\(\d+\))?\s*:\s*(?:error\s*(?:C\d+)?\s*:\s*)?(?<message>.*)$")]
    private static partial Regex DriverLine();

    [GeneratedRegex("^\\s*#include\\s+\"(?<file>[^\"]+)\"")]
    private static partial Regex IncludeLine();

    private void Include(string file, string from)
    {
        if (!Files.Add(file))
            return;
        if (Files.Count > MaxFiles)
            throw new ShaderFileException($"{from}: the program includes more than {MaxFiles} files.");

        string text = _files.Read(file) ?? Shaders.BuiltIn.Read(file)
            ?? throw new ShaderFileException($"{from}: there is no file '{file}'.");
        int number = 0;
        foreach (string line in text.ReplaceLineEndings("\n").Split('\n'))
        {
            number++;
            Match include = IncludeLine().Match(line);
            if (include.Success)
                Include(include.Groups["file"].Value, $"{file}:{number}");
            else
                AddLine(line, $"{file}:{number}");
        }
    }

    private void AddLine(string line, string origin)
    {
        _text.Append(line).Append('\n');
        _origins.Add(origin);
    }
}
