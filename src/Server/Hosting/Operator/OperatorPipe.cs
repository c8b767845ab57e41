using System.IO.Hashing;
using System.IO.Pipes;
using System.Net.Sockets;
using System.Text;
using Microsoft.Extensions.Options;

namespace Vantrel.Server;

/// <summary>
/// Named pipe through which commands reach the running server, so that a ban or a new campaign counts at once. It belongs to the data folder
/// and to the user who runs the server; nobody else can open it.
/// </summary>
public sealed class OperatorPipe(OperatorCommands commands, IOptions<ServerSettings> settings, ILogger<OperatorPipe> log) : BackgroundService
{
    // The line after the answer tells how the command ended. Older servers do not send it, and older commands do not read it.
    private const string Done = "done", Refused = "refused";

    private NamedPipeServerStream? _first;

    /// <summary>
    /// Sends a command to the server on this folder and returns its answer; null if none can be reached. Throws <see cref="BadDataException"/> with
    /// the answer if the command is refused.
    /// </summary>
    public static async Task<string?> AskAsync(string data, string[] words)
    {
        await using var pipe = new NamedPipeClientStream(".", NameOf(data), PipeDirection.InOut, PipeOptions.Asynchronous | PipeOptions.CurrentUserOnly);
        try
        {
            await pipe.ConnectAsync(TimeSpan.FromMilliseconds(500), CancellationToken.None);
        }
        catch (Exception e) when (e is TimeoutException || IsUnreachable(e))
        {
            return null;
        }

        await using var writer = new StreamWriter(pipe, new UTF8Encoding(false), leaveOpen: true) { AutoFlush = true };
        await writer.WriteLineAsync(WebJson.Write(words));
        using var reader = new StreamReader(pipe, Encoding.UTF8, leaveOpen: true);
        string answer = WebJson.Read<string>(await reader.ReadLineAsync() ?? throw new IOException("The server ended before it answered.")) ?? "";
        return await reader.ReadLineAsync() == Refused ? throw new BadDataException(answer) : answer;
    }

    /// <summary>Opens the pipe before the server counts as started, so that commands can reach it from then on.</summary>
    public override async Task StartAsync(CancellationToken cancellationToken)
    {
        try
        {
            _first = Open();
            await base.StartAsync(cancellationToken);
        }
        catch (Exception e) when (IsUnreachable(e))
        {
            Warn(e);
        }
    }

    public override void Dispose()
    {
        // Stop the loop first: it would take a closed pipe for a caller who has gone, and open the next one.
        base.Dispose();
        _first?.Dispose();
    }

    protected override async Task ExecuteAsync(CancellationToken stopping)
    {
        try
        {
            await ServeAsync(_first!, stopping);
        }
        catch (Exception e) when (IsUnreachable(e))
        {
            Warn(e);
        }
    }

    /// <summary>Whether the pipe cannot be opened, as when its folder is not writable, or its path is too long.</summary>
    private static bool IsUnreachable(Exception e) => e is IOException or UnauthorizedAccessException or SocketException or ArgumentOutOfRangeException;

    private void Warn(Exception e) =>
        log.LogWarning("Commands cannot reach this server while it runs: it cannot open a pipe in {Folder}. ({Problem})", Path.GetTempPath(), e.Message);

    private async Task ServeAsync(NamedPipeServerStream next, CancellationToken stopping)
    {
        // The next pipe opens before this one ends, as a command that comes in between would find no pipe.
        while (!stopping.IsCancellationRequested)
        {
            try
            {
                try
                {
                    await next.WaitForConnectionAsync(stopping);
                }
                catch (IOException)
                {
                    // The caller has gone. Replace the pipe, since on Windows it would report that for ever.
                    await using NamedPipeServerStream left = next;
                    next = Open();
                    continue;
                }

                await using NamedPipeServerStream pipe = next;
                next = Open();
                await AnswerAsync(pipe, stopping);
            }
            catch (OperationCanceledException)
            {
            }
            catch (Exception e) when (e is IOException or BadDataException or UnauthorizedAccessException)
            {
                log.LogWarning("A command was not finished: {Problem}", e.Message);
            }
        }

        await next.DisposeAsync();
    }

    private NamedPipeServerStream Open() =>
        new(NameOf(settings.Value.Data), PipeDirection.InOut, NamedPipeServerStream.MaxAllowedServerInstances,
            PipeTransmissionMode.Byte, PipeOptions.Asynchronous | PipeOptions.CurrentUserOnly);

    private static string NameOf(string data)
    {
        // Normalize the path: the pipe's name must be the same for a relative and an absolute one.
        string folder = Path.TrimEndingDirectorySeparator(Path.GetFullPath(data));
        return $"tarnhold-{XxHash64.HashToUInt64(Encoding.UTF8.GetBytes(OperatingSystem.IsWindows() ? folder.ToUpperInvariant() : folder)):x}";
    }

    private async Task AnswerAsync(Stream pipe, CancellationToken stopping)
    {
        using var reader = new StreamReader(pipe, Encoding.UTF8, leaveOpen: true);
        string[] words = WebJson.Read<string[]>(await reader.ReadLineAsync(stopping) ?? "[]") ?? [];
        string answer, end = Refused;
        try
        {
            answer = await commands.RunAsync(words);
            end = Done;
        }
        catch (BadDataException e)
        {
            answer = e.Message;
        }
        catch (Exception e) when (e is not OperationCanceledException)
        {
            log.LogError(e, "The command {Command} failed.", words[0]);
            answer = $"It failed: {e.Message}";
        }

        await using var writer = new StreamWriter(pipe, new UTF8Encoding(false), leaveOpen: true) { AutoFlush = true };
        await writer.WriteLineAsync($"{WebJson.Write(answer)}\n{end}".AsMemory(), stopping);
    }
}
