namespace Vantrel.ContentBuilder;

/// <summary>
/// Prints the build's progress. A build started by "dotnet run" mostly shows nothing of what its tools print, so this goes straight to the terminal.
/// It goes to the ordinary output where there is none, and on Windows, where a build gives its tools a terminal that nobody sees.
/// </summary>
public sealed class Terminal : IDisposable
{
    private readonly TextWriter _writer = Open() ?? Console.Out;
    private readonly Lock _gate = new();

    public void Say(string line)
    {
        lock (_gate)
        {
            _writer.WriteLine(line);
            _writer.Flush();
        }
    }

    public void Dispose()
    {
        if (_writer != Console.Out)
            _writer.Dispose();
    }

    private static StreamWriter? Open()
    {
        try
        {
            return new StreamWriter(new FileStream("/dev/tty", FileMode.Open, FileAccess.Write));
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or NotSupportedException)
        {
            return null;
        }
    }
}
