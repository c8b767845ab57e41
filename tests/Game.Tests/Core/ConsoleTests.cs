/*
 * Feeds command lines to GameLog and checks the answer, the effect or the result code. The
 * constructor adds its own commands, whose handlers write into _log next to the messages that
 * GameLog reports, so one list shows all that a line caused. Other tests run the game's own
 * commands in a TestField or a headless game. GameLog is static, so Init runs before each test and
 * again after it.
 */
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Xunit;

namespace Vantrel.Tests.Core;

public sealed class ConsoleTests : IDisposable
{
    private readonly List<string> _log = [];

    public ConsoleTests()
    {
        GameLog.Init();
        GameLog.Enabled = true;
        GameLog.OnLogReceived += entry => _log.Add(entry.Message);
        // The last argument renames the first parameter in the listed signature: angle instead of
        // degrees. The second keeps its own name, isFast.
        GameLog.AddCommand("Aim", "Turns the gun", (float degrees, bool isFast) => _log.Add($"aim {degrees} {isFast}"), "angle");
        // Case does not part this from Aim above; the number of parameters does. "AIM 30f true"
        // reaches the first, "aim 1,2,3" this one.
        GameLog.AddCommand("aim", "", (Vector3 at) => _log.Add($"aim at {at.Z}"));
        // A returned text is logged behind "Returned: ", while null logs nothing, as the case with
        // empty quotes shows.
        GameLog.AddCommand("Say", "", (string text) => text.Length > 0 ? text : null);
        GameLog.AddCommand("Load", "", (ShellStrength shell) => _log.Add($"load {shell}"));
        // An exception in a handler must end as a log line and not leave ExecuteCommand: 1 and 2L
        // give "Command error: no room for 3".
        GameLog.AddCommand("Load", "", void (int count, long id) => throw new InvalidOperationException($"no room for {count + id}"));
    }

    public void Dispose() => GameLog.Init();

    [Theory]
    [InlineData("  AIM 30f true", "aim 30 True")]
    [InlineData("Aim 0.5 0", "aim 0.5 False")]
    [InlineData("aim (1, 2, 3)", "aim at 3")]
    [InlineData("aim 1,2,3", "aim at 3")]
    [InlineData("aim 1,2", "Couldn't parse '1,2' to Vector3")]
    [InlineData("aim 30 yes", "Couldn't parse 'yes' to Boolean")]
    [InlineData("aim", "Command 'aim' doesn't take 0 parameter(s).")]
    [InlineData("Nope", "Unknown command: 'Nope'")]
    [InlineData("say \"DlLimit 5\"", "Returned: DlLimit 5")]
    [InlineData("say {a {b} c}", "Returned: a {b} c")]
    [InlineData("say \"never closed", "Returned: never closed")]
    [InlineData("say ''", null)]
    [InlineData("load HIGH", "load high")]
    [InlineData("load 1 2L", "Command error: no room for 3")]
    [InlineData("   ", null)]
    public void A_line_becomes_a_call_or_says_why_not(string line, string? answer)
    {
        GameLog.ExecuteCommand(line);
        // The whole list is compared, so a second message beside the expected one fails as well.
        Assert.Equal(answer is null ? [] : [answer], _log);
    }

    [Fact]
    public void The_players_vehicle_can_be_broken()
    {
        using var field = new TestField(seed: 3);
        List<InternalModule> modules = field.Spawn("t34_85", isPlayer: true).ModuleManager!.InternalModules;
        field.Game.Run(11);   // new units are invulnerable
        GameLog.ExecuteCommand("RandomDm 2 true");
        Assert.Equal(2, Destroyed());
        // The command must pass over the crew: a crew member that counts as destroyed fails here.
        Assert.All(modules, module => Assert.True(module.IsCrew || !module.Component!.IsModuleDestroyed()));

        GameLog.ExecuteCommand($"dm {modules.FindIndex(module => module.moduleType == EInternalModuleType.Engine)}");
        // The count rises from 2 to 3 only if the engine was not one of the two random modules.
        // That hangs on the seed, so a new seed may need another target.
        Assert.Equal(3, Destroyed());

        int Destroyed() => modules.Count(module => module.Component!.IsModuleDestroyed());
    }

    /// <summary>
    /// DMHp is refused online and done offline, LoadScene is refused in both, and LM is done even
    /// online.
    /// </summary>
    [Theory]
    [InlineData("DMHp -1000", true, CommandResult.OnlyOffline)]
    [InlineData("Bots", true, CommandResult.OnlyOffline)]
    [InlineData("RenderView Overdraw", true, CommandResult.OnlyOffline)]
    [InlineData("LoadScene Empty-Scene", true, CommandResult.OnlyAlone)]
    [InlineData("LoadScene Empty-Scene", false, CommandResult.OnlyAlone)]
    [InlineData("EnterLuaGameMode 0", false, CommandResult.OnlyAlone)]
    [InlineData("LM", true, CommandResult.Done)]
    [InlineData("DMHp 1", false, CommandResult.Done)]
    public void What_changes_a_battle_rests_online_and_what_would_end_it_rests_in_any(string line, bool isOnline, CommandResult answer)
    {
        using HeadlessGame game = HeadlessGame.Start(1);
        // The game mode is started only after the runtime has loaded.
        game.RunUntil(static () => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        GameModeManager.Instance.StartGameMode(new PlayFieldGameMode());
        GameDataManager.OfflineMode.Set(!isOnline);
        Assert.Equal(answer, GameLog.ExecuteCommand(line));
        GameModeManager.Instance.ExitGameMode();
    }

    [Fact]
    public void Every_vehicle_can_be_tried_with_one_command()
    {
        using var field = new TestField();
        var tried = new List<VehicleInfo>();
        GameEventManager.OnNewVehicleDestroyed.AddListener(unit => tried.Add(unit.VehicleInfo!));
        GameLog.ExecuteCommand("DebugVehicles");
        List<VehicleInfo> all = VehicleInfoManager.Instance.GetAllDriveableVehicleList(ignoreModule: false);
        field.Game.RunUntil(() => tried.Count == all.Count, atMostSeconds: 30);
        // Equal compares the order too, so the vehicles must be destroyed one by one as the list
        // has them.
        Assert.Equal(all, tried);
        Assert.Empty(field.Game.Errors);
    }

    [Fact]
    public void Commands_are_listed_with_their_parameters()
    {
        string[] mine = [.. GameLogCommand.GetCommands().Where(c => c.Command.ToLowerInvariant() is "aim" or "load").Select(c => c.Signature)];
        // Of two commands with one name, the one with fewer parameters comes first here, although
        // the longer Aim was added earlier. An empty description leaves out the colon.
        Assert.Equal(["aim [Vector3 at]", "Aim [Float angle] [Boolean isFast]: Turns the gun", "Load [ShellStrength shell]", "Load [Integer count] [Long id]"], mine);
    }
}
