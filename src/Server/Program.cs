using Vantrel.Server;

// A command goes to the server that runs on the same data folder, or is carried out here if none does.
string[] words = [.. args.TakeWhile(static word => !word.StartsWith("--", StringComparison.Ordinal))];
if (words.Length > 0)
{
    string[] options = args[words.Length..];
    if (!OperatorCommands.Has(words[0]) || words[0] == "help")
    {
        Console.WriteLine(OperatorCommands.Help);
        return words[0] == "help" ? 0 : 1;
    }

    string? answer = await OperatorPipe.AskAsync(ServerHost.DataFolder(options), words);
    if (answer is null)
    {
        await using WebApplication idle = await ServerHost.CreateAsync(options);
        answer = await idle.Services.GetRequiredService<OperatorCommands>().RunAsync(words);
    }

    Console.WriteLine(answer);
    return 0;
}

await using WebApplication server = await ServerHost.CreateAsync(args);
await server.RunAsync();
return 0;
