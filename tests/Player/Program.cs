using System.Collections.Concurrent;
using System.Runtime.CompilerServices;
using Frontend.Runtime;
using Frontend.Runtime.Impl.GameImpl.Battle;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Player;

// A player's game without a window: the managers of the game exist once in a process, so each player needs a process. Executes each
// line of the standard input, and answers on the standard output with a line that begins with "> ".
if (args is not [var home, .. var rest])
{
    Console.Error.WriteLine("Player HOME [alone]: the folder has a servers.json below its user folder. Alone, the game has no online layer.");
    return 2;
}

GamePaths.Configure(["--home", home]);
Servers.Configure([]);
if (rest is not ["alone"])
    OnlineLayer.Register();
PrivacyPromptCtrl.Accept();
NetworkProfiler.Clock = static () => ThreadClock.Now;

var lines = new ConcurrentQueue<string>();
var reader = new Thread(() =>
{
    while (Console.ReadLine() is { } line)
        lines.Enqueue(line);

    // The input has ended: the process that started this player is gone.
    lines.Enqueue("quit");
});
reader.IsBackground = true;
reader.Start();

// Starts the job threads now. Otherwise the first job would, perhaps in a second battle, and a search for leaked threads would find too many.
RuntimeHelpers.RunClassConstructor(typeof(Jobs).TypeHandle);

using HeadlessGame game = HeadlessGame.Start((ulong)home.GetHashCode(), isPaced: true);
game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, 120);
var commands = new Commands(game);
Console.WriteLine("> ready");
for (string? line = null; line != "quit";)
{
    if (!lines.TryDequeue(out line))
    {
        commands.GoOn();
        continue;
    }

    Task<string> answer = commands.Do(line.Split(' '));
    while (!answer.IsCompleted)
        game.Run(0.02f);
    Console.WriteLine("> " + (answer.IsCompletedSuccessfully ? await answer : "failed: " + answer.Exception?.GetBaseException()).ReplaceLineEndings(" "));
}

return 0;
