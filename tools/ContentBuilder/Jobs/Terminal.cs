namespace Vantrel.ContentBuilder;

/// <summary>
/// Tells the person at the keyboard how far the build is. A build started by "dotnet run" shows nothing of what its
/// tools print, so this goes straight to the terminal, and to the ordinary output where there is none.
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
            return new StreamWriter(new FileStream(OperatingSystem.IsWindows() ? "CONOUT$" : "/dev/tty", FileMode.Open, FileAccess.Write));
        }
        catch (Exception e) when (e is IOException or UnauthorizedAccessException or NotSupportedException)
        {
            return null;
        }
    }
}
