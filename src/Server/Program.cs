using System.Data.Common;
using System.Net.Sockets;
using System.Runtime.InteropServices;
using System.Security.Cryptography;
using Microsoft.Data.Sqlite;
using Microsoft.Extensions.Options;
using Vantrel.Server;

bool hasStarted = false;
using var hasEnded = new ManualResetEventSlim();
PosixSignalRegistration? windowCloses = null;

try
{
    // A command goes to the server that runs on the same data folder, or is carried out here if none does.
    (string[] words, string[] options) = args.Contains("--help") ? (["help"], []) : OperatorCommands.Split(args);
    if (words.Length > 0)
    {
        if (!OperatorCommands.Has(words[0]) || words[0] == "help")
        {
            Console.WriteLine(OperatorCommands.Help);
            return words[0] == "help" ? 0 : 1;
        }

        // Send the full path, as the server may have another working directory.
        if (words is ["load", { } file, ..])
            words[1] = Path.GetFullPath(file);

        string data = ServerHost.DataFolder(options);
        string? answer = await OperatorPipe.AskAsync(data, words);
        try
        {
            if (answer is null)
            {
                await using WebApplication idle = await ServerHost.CreateAsync(options);
                Console.Error.WriteLine($"No server runs on {data}, so the command works on the data there.");
                answer = await idle.Services.GetRequiredService<OperatorCommands>().RunAsync(words);
            }
        }
        catch (InvalidOperationException)
        {
            // Ask once more: a server that was just starting may answer by now.
            answer = await OperatorPipe.AskAsync(data, words);
            if (answer is null)
                throw;
        }

        Console.WriteLine(answer);
        return 0;
    }

    await using WebApplication server = await ServerHost.CreateAsync(args);

    // Folder for the files of forms while they arrive. The system's own folder for that is often small, or in memory.
    const string formFolder = "ASPNETCORE_TEMP";
    if (server.Services.GetService<Uploads>() is { } uploads && Environment.GetEnvironmentVariable(formFolder) is null)
        Environment.SetEnvironmentVariable(formFolder, uploads.Folder);

    try
    {
        await server.StartAsync();
    }
    catch (SocketException e)
    {
        WebSettings web = server.Services.GetRequiredService<IOptions<WebSettings>>().Value;
        throw new IOException($"TCP port {web.Port} or {web.LocalPort} cannot be opened: {e.Message}.", e);
    }
    catch (Exception e) when (e is CryptographicException or ArgumentException)
    {
        throw new IOException($"The certificate or its key cannot be read: {e.Message}", e);
    }

    hasStarted = true;

    windowCloses = PosixSignalRegistration.Create(PosixSignal.SIGHUP, signal =>
    {
        signal.Cancel = true;
        server.Lifetime.StopApplication();

        // Windows ends the program as soon as this handler returns, and after five seconds in any case.
        hasEnded.Wait();
    });
    await server.WaitForShutdownAsync();
    return 0;
}
catch (Exception e) when (!hasStarted && e is (IOException or UnauthorizedAccessException or InvalidOperationException or DbException or BadDataException or ArgumentException))
{
    // The server cannot start, or a command is refused. The message explains it, so no stack trace is shown.
    Console.Error.WriteLine(e is SqliteException { SqliteErrorCode: 10 or 13 } ? $"The disk is full, or cannot be written to: {e.Message}" : e.Message);
    return 1;
}
catch (InvalidDataException e) when (!hasStarted)
{
    // A settings file is faulty. The inner message says where.
    Console.Error.WriteLine($"{e.Message} {e.GetBaseException().Message}");
    return 1;
}
finally
{
    hasEnded.Set();
    windowCloses?.Dispose();
}
