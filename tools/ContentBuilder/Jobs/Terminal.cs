namespace Vantrel.ContentBuilder;

/// <summary>
/// Prints the build's progress straight to the terminal, since a build started by "dotnet run" mostly hides what its tools print. Without a
/// terminal, and on Windows, where a build gives its tools a terminal that nobody sees, the standard output is used.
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
