/*
 * Walks through whole sessions as a player would: from the garage to the choice of modes, into a
 * battle or an editor, and back again. OpenModes, EnterBattle and LeaveBattle form one round and
 * have to be called in that order, since each expects the screen that the one before has left
 * open. NetworkWatch records attempts to reach the network during a test. The last test repeats
 * the round ten times to find listeners, screens or voices that pile up.
 */
using System.Collections.Concurrent;
using System.Diagnostics.Tracing;
using Avalonia.Controls;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.RPNCore;
using Vantrel.Tests.Campaign;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;
using Xunit;

namespace Vantrel.Tests.Garage;

/// <summary>The way from the start screen through the garage into battles and editors, and back.</summary>
public sealed class RoundTripTests
{
    [Fact]
    public void A_newcomer_needs_no_network_is_asked_nothing_and_fights_by_the_chosen_rules()
    {
        // Has to exist before the game, so that sockets opened during its start count as new.
        using var network = new NetworkWatch();
        using HeadlessGame game = GarageVisit.Begin();
        Assert.False(IsShown(UDocUIEnum.GAME_DIALOG) || IsShown(UDocUIEnum.MOD_INSTALLED_PANEL));
        Assert.Equal("T-34-85", game.View<GaragePanel_ViewBinding>().VehicleNameLabel.Text);

        ModeSelectPanel_ViewBinding modes = OpenModes(game);
        Assert.Equal(LocalizationManager.Get("Recommended"), BadgeOf(modes));
        game.Click(modes.HealthBasedButton);
        GarageVisit.Step(game, modes.SettingsList, "DispersionMode");
        GarageVisit.Step(game, modes.SettingsList, "ShellStrength");
        EnterBattle(game, modes);
        // One step from the initial settings must give exactly these values, and they must have
        // reached the battle and not just the form.
        Assert.Equal((EDamageMode.HealthBased, true, ShellStrength.high), (GameDataManager.DamageMode, GameDataManager.DispersionMode, GameDataManager.ShellStrength));

        LeaveBattle(game);
        modes = OpenModes(game);
        // The battle just fought replaces the recommendation on the selected card.
        Assert.Equal(LocalizationManager.Get("LastPlayed"), BadgeOf(modes));
        game.Click(modes.ModuleBasedButton);
        Assert.False(IsShown(UDocUIEnum.GAME_DIALOG));
        Assert.Empty(network.Attempts);
        Assert.Empty(game.Errors);
    }

    [Fact]
    public void The_back_key_leads_from_the_list_of_modes_that_mods_bring_to_the_others_and_then_to_the_garage()
    {
        using HeadlessGame game = GarageVisit.Begin();
        game.Click(OpenModes(game).LuaModesButton);
        Control list = ((GameMainPanel_UIViewResource)game.Screen<GameMainUICtrl>().ViewResource).luaGameMode;
        Assert.True(game.IsSeen(list));
        // The first press closes only the list and must leave the choice of modes open; the second
        // closes that too.
        game.Press(Key.Escape);
        Assert.True(!game.IsSeen(list) && IsShown(UDocUIEnum.MODE_SELECT_PANEL));
        game.Press(Key.Escape);
        Assert.False(IsShown(UDocUIEnum.MODE_SELECT_PANEL));
    }

    [Fact]
    public void No_editor_needs_the_network()
    {
        using var network = new NetworkWatch();
        using var field = new Battlefield();
        GameModeManager.Instance.StartGameMode(new VehicleDIYGameMode());
        field.Game.RunUntil(static () => IsShown(UDocUIEnum.VEHICLE_WORKSHOP_UI), atMostSeconds: 40);
        field.Leave();
        GameModeManager.Instance.StartGameMode(new MapDIYGameMode());
        field.Game.RunUntil(static () => IsShown(UDocUIEnum.MAP_WORKSHOP_UI), atMostSeconds: 40);
        field.Leave();
        field.Game.EnterEditor(new HistoricalGameMode(), "proving-ground");
        field.Leave();
        Assert.Empty(network.Attempts);
    }

    [Fact]
    public void After_each_battle_there_is_one_garage()
    {
        // Open a garage first: from then on, a cache keeps its listener.
        GarageVisit.Begin().Dispose();
        // The baseline for the end of the test, taken while no garage is open.
        int before = VtrEventManager.ListenerCount;
        using HeadlessGame game = GarageVisit.Begin();
        var counts = new List<string>();
        for (int battle = 0; battle < 10; battle++)
        {
            EnterBattle(game, OpenModes(game));
            LeaveBattle(game);
            // Also counts inactive cameras, so one that was merely switched off and left behind is
            // found.
            Assert.Single(Scene.Collect<RPNGarageCamera>(inactive: true));
            Assert.Single(game.Host.Roots, root => root.Name == $"UI_{UDocUIEnum.GARAGE_PANEL}");
            counts.Add($"{VtrEventManager.ListenerCount} listeners, {ExitEvent.Instance.Count} for the back key, {UDocUIManager.Instance.LoadedDocuments.Count} screens, " +
                $"{GarageVisit.Voices(game)} voices");
        }

        // The ten texts must be identical, so a single listener or screen gained per round fails
        // the test, and the message shows the numbers.
        Assert.Single(counts.Distinct());
        Assert.Empty(game.Errors);
        // The using declaration would dispose the game only after the last assert, so it is done
        // by hand before listeners are counted.
        game.Dispose();
        Assert.Equal(before, VtrEventManager.ListenerCount);
    }

    private static bool IsShown(UDocUIEnum screen) => UDocUIManager.Instance.IsUIShown(screen);

    /// <summary>
    /// Fails unless exactly one card is selected.
    /// </summary>
    private static string? BadgeOf(ModeSelectPanel_ViewBinding modes) =>
        Assert.Single(modes.CardGrid.Children, card => card.Classes.Contains("g-selected")).Part<TextBlock>("card-badge-text").Text;

    private static ModeSelectPanel_ViewBinding OpenModes(HeadlessGame game)
    {
        game.Click(game.View<GaragePanel_ViewBinding>().StartBattleButton);
        game.RunUntil(() => IsShown(UDocUIEnum.MODE_SELECT_PANEL), atMostSeconds: 5);
        return game.View<ModeSelectPanel_ViewBinding>();
    }

    private static void EnterBattle(HeadlessGame game, ModeSelectPanel_ViewBinding modes)
    {
        game.Click(modes.CardGrid.Children[0]);
        Assert.True(IsShown(UDocUIEnum.BATTLE_CONFIG), "The form does not follow in the same frame.");
        game.Click(game.View<BattleConfig_ViewBinding>().ConfirmButton);
        // Waits for both, since a player may be alive while the loading screen still covers the
        // battle.
        game.RunUntil(() => GameModeManager.Instance.GetBattlePlayerList().Any(player => player.IsAlive) && !IsShown(UDocUIEnum.LOADING_PANEL), atMostSeconds: 60);
    }

    /// <summary>
    /// Returns only when the garage has a loaded vehicle, so that the next round can start at once.
    /// </summary>
    private static void LeaveBattle(HeadlessGame game)
    {
        ModeAPI.ExitMode();
        game.GoOnToGarage();
        GarageVisit.WaitForVehicle(game);

        // Wait for the sound of a tree that fell in the battle to fade out.
        game.Run(4);
    }

    /// <summary>Receives the runtime's events about connections, DNS look-ups and requests of the process, and finds new sockets on Linux.</summary>
    private sealed class NetworkWatch : EventListener
    {
        /// <summary>
        /// Events arrive on whichever thread raises them, hence a concurrent queue. Field
        /// initializers run before the base constructor, which already reports existing event
        /// sources, so the queue is ready for them.
        /// </summary>
        private readonly ConcurrentQueue<string> _events = [];
        private readonly string[] _before = Sockets();

        /// <summary>
        /// Evaluated on each reading. The sockets part sees only those still open at that moment;
        /// shorter connections show up through the events.
        /// </summary>
        public IEnumerable<string> Attempts => [.. _events, .. Sockets().Except(_before)];

        protected override void OnEventSourceCreated(EventSource source)
        {
            if (source.Name is "System.Net.Sockets" or "System.Net.NameResolution" or "System.Net.Http")
                EnableEvents(source, EventLevel.Informational);
        }

        protected override void OnEventWritten(EventWrittenEventArgs e) => _events.Enqueue($"{e.EventSource.Name} {e.EventName}");

        /// <summary>
        /// A descriptor can be closed between listing and reading; its link target is then null,
        /// and OfType drops it. On other systems the list is empty and the watch rests on events
        /// alone.
        /// </summary>
        private static string[] Sockets() =>
            OperatingSystem.IsLinux() ? [.. Directory.GetFiles("/proc/self/fd").Select(static file => new FileInfo(file).LinkTarget).OfType<string>().Where(static file => file.StartsWith("socket:"))] : [];
    }
}
