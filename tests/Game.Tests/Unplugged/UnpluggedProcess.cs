using System.Diagnostics;
using System.Runtime.CompilerServices;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.GameMode;

namespace Vantrel.Tests.Data.Profile;

/// <summary>
/// A game in a process of its own that changes the profile in every frame until somebody kills it. The test program becomes
/// one when it is started with a folder in its environment.
/// </summary>
internal static class UnpluggedGame
{
    private const string HomeVariable = "TARNHOLD_TEST_UNPLUGGED";

    /// <summary>Lets the game run until it has counted that far, kills it, and answers how far it really came.</summary>
    public static async Task<int> RunAndKill(string home, int until)
    {
        var start = new ProcessStartInfo(Environment.ProcessPath!) { RedirectStandardOutput = true };
        if (Path.GetFileNameWithoutExtension(Environment.ProcessPath) == "dotnet")
            start.ArgumentList.Add(typeof(UnpluggedGame).Assembly.Location);
        start.Environment[HomeVariable] = home;
        start.Environment["TMPDIR"] = home;
        // Systems without the module for old ciphers must be able to play too.
        start.Environment["OPENSSL_MODULES"] = "/nonexistent";

        using Process game = Process.Start(start)!;
        int count = 0;
        while (count < until && await game.StandardOutput.ReadLineAsync() is { } line)
            count = int.Parse(line);
        game.Kill();
        while (await game.StandardOutput.ReadLineAsync() is { } line)
            count = int.TryParse(line, out int last) ? Math.Max(count, last) : count;
        await game.WaitForExitAsync();
        return count;
    }

    [ModuleInitializer]
    internal static void BecomeOne()
    {
        if (Environment.GetEnvironmentVariable(HomeVariable) is not { } home)
            return;

        GamePaths.Configure(["--home", home]);
        using HeadlessGame game = HeadlessGame.Start(1, () => Scene.Create("root").Add<CommonDataManager>());
        GameModeSetting setting = CommonDataManager.Instance.GetGameModeSetting();
        while (true)
        {
            setting.maxMultiPlayerCount++;
            CommonDataManager.Instance.SaveStorage();
            game.Run(0.02f);
            Console.WriteLine(setting.maxMultiPlayerCount);
        }
    }
}
