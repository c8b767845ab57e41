/*
 * Plays one campaign in a headless game, from the garage to the result or the time limit, and
 * records how it went. Play subscribes to the result event, lets Begin set up the battle, and then
 * GoOn alternates between looking at the battle and stepping it. Shots reach the run through
 * listeners on each gun, and the gaps between them give the longest silence. A LedDriver, if there
 * is one, steers the player's tank once per look.
 */
using System.Globalization;
using System.Numerics;
using Vantrel.Core;
using Vantrel.Core.GameMode;
using Vantrel.Core.GameMode.Campaign;
using Vantrel.Engine;
using Vantrel.Tests.Campaign;
using Vantrel.Tests.GameMode;
using Vantrel.Tests.UI.Framework;
using HistoricalPreset = Vantrel.Core.CommonData.HistoricalPreset;

namespace Vantrel.Bench.Campaign;

/// <summary>One run of a campaign, with the values that matter to a player.</summary>
internal sealed class CampaignRun
{
    private const int StepsPerLook = 12;
    /// <summary>
    /// Game time between two looks: twelve physics steps. LongSilence is in seconds and matters
    /// only for the printed messages.
    /// </summary>
    private const float Look = StepsPerLook * SceneHost.PhysicsStep, LongSilence = 40;

    private readonly HistoricalGameMode _mode = new();
    /// <summary>
    /// Vehicles that already have listeners. Without it, each look would subscribe again and one
    /// shot would be handled many times.
    /// </summary>
    private readonly HashSet<BaseInitSystem> _heard = [];
    private readonly List<string> _stages = [];
    private readonly bool _tells;
    private LedDriver? _driver;
    /// <summary>
    /// All in the clock of GameTime.Now. _toldAt stays 0 until the first report on a silence.
    /// </summary>
    private float _begunAt, _lastShotAt, _toldAt;

    private CampaignRun(bool tells) => _tells = tells;

    /// <summary>
    /// Null until the mode announces a result, and still null after a run that hit the time limit.
    /// </summary>
    public bool? IsVictory { get; private set; }
    public float Length { get; private set; }
    /// <summary>
    /// Also covers the time before the first shot and after the last one.
    /// </summary>
    public float LongestSilence { get; private set; }

    /// <param name="file">File of another campaign; null for the game's own.</param>
    /// <param name="isStill">Whether the player's tank neither moves nor fires.</param>
    public static CampaignRun Play(ulong seed, string? file, bool isStill, bool tells, float atMostSeconds)
    {
        using HeadlessGame game = HeadlessGame.Start(seed);
        game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: 60);
        var run = new CampaignRun(tells);
        // The event manager is static and would hold on to this run, so the listener is removed in
        // the finally block even if the campaign throws.
        VtrEventManager.AddListener<ModeShowVictoryOrDefeatEvent>(run.OnResult);
        try
        {
            run.Begin(game, file is null ? ExampleCampaigns.Load()[0] : ExampleCampaigns.Read(File.ReadAllText(file)));
            // Only after Begin: the driver reads the player's vehicle as soon as it is
            // constructed.
            run._driver = isStill ? null : new LedDriver(run._mode);
            run.GoOn(game, atMostSeconds);
        }
        finally
        {
            VtrEventManager.RemoveListener<ModeShowVictoryOrDefeatEvent>(run.OnResult);
        }

        return run;
    }

    public override string ToString() => string.Create(CultureInfo.InvariantCulture,
        $"{(IsVictory is { } won ? won ? "won" : "lost" : "unfinished")} after {Length / 60:0.0} min, silent for {LongestSilence:0} s at most; stages at {string.Join(", ", _stages)}; {_driver}");

    /// <summary>Takes the player from the garage into the red side's vehicle of the highest rank.</summary>
    private void Begin(HeadlessGame game, HistoricalPreset preset)
    {
        _mode.LoadPreset(preset);
        game.Click(game.OpenForm(_mode).ConfirmButton);
        // The form's confirmation takes effect over several frames. The battle may start only when
        // the editor stage is reached and its form is shown.
        game.RunUntil(() => _mode.CurStage.Get() == HistoricalGameModeStage.Editor && BattleSteps.IsShown(UDocUIEnum.HISTORICAL_GAME_MODE), atMostSeconds: 120);
        // Must be set before the battle starts. A guid without a vehicle info gives a null rank,
        // which MaxBy passes over as long as another entry has one.
        PlayerGameData.SelectedVehicleInfo = preset.vehiclePresets.Where(static entry => entry.ownerTeam == TeamManager.Team.red)
            .Select(static entry => VehicleInfoManager.Instance.GetVehicleInfoByGuid(entry.vehicleGuid, checkKey: true)).MaxBy(static vehicle => vehicle?.rank);
        game.StartBattle(_mode);
    }

    /// <summary>
    /// Looks at the battle, then steps it, until there is a result or the time is up. Both are
    /// checked only between looks, so a run can exceed the limit by up to one look.
    /// </summary>
    private void GoOn(HeadlessGame game, float atMostSeconds)
    {
        CampaignStagePlan? stage = null;
        _begunAt = _lastShotAt = GameTime.Now;
        while (IsVictory is null && GameTime.Now - _begunAt < atMostSeconds)
        {
            // Notes a stage once, when it first differs from the last one, with the time and the
            // living tanks of both sides, such as "95 s (8:6)".
            if (_mode.ActiveStage is { } now && now != stage)
            {
                _stages.Add(string.Create(CultureInfo.InvariantCulture, $"{GameTime.Now - _begunAt:0} s ({Count(TeamManager.Team.red)}:{Count(TeamManager.Team.blue)})"));
                stage = now;
            }

            // Runs at each look because vehicles can appear during the battle. The test for life
            // comes first, so a dead player's vehicle is not marked as heard.
            foreach (AbstractBattlePlayer player in BattleSteps.Players.Where(player => player.IsAlive && _heard.Add(player.Vehicle!)))
            {
                if (_tells)
                    player.Vehicle!.OnVehicleDestroyed.AddListener(TellLoss(player, player.Vehicle));
                // Other kinds of vehicle have no gun list here, and their shots do not end a
                // silence.
                foreach (TankFire gun in (player.Vehicle as VehicleInitSystem)?.vehicleComponents.tankfireList ?? [])
                    gun.OnBulletFired.AddListener(_ => OnShot());
            }

            // Taking the later of the two times limits the reports to one per 40 s while a silence
            // lasts.
            if (_tells && GameTime.Now - MathF.Max(_lastShotAt, _toldAt) > LongSilence)
                TellSilence();
            // Do not count this time as a pause in the fight: all enemies are dead, and the campaign waits for the player's tank, which stands
            // still.
            if (_driver is null && Count(TeamManager.Team.blue) == 0)
                _lastShotAt = GameTime.Now;
            _driver?.Act();
            for (int i = 0; i < StepsPerLook; i++)
                game.Host.StepFrame(SceneHost.PhysicsStep);
        }

        Length = GameTime.Now - _begunAt;
        // Not a real shot: it closes the last gap. With shots at 10 s and 25 s and the end at 90
        // s, the longest silence becomes 65 s.
        OnShot();
    }

    /// <summary>
    /// The returned action reads time and position when the vehicle is destroyed, not when the
    /// listener is added.
    /// </summary>
    private Action TellLoss(AbstractBattlePlayer player, BaseInitSystem vehicle) => () => Console.Error.WriteLine(string.Create(CultureInfo.InvariantCulture,
        $"    {GameTime.Now - _begunAt:0} s: {player.GetTeam()} {player.GetVehicleName()} is lost at {vehicle.GetPosition():0}"));

    /// <summary>Prints what each living player is doing, after a long time without a shot.</summary>
    private void TellSilence()
    {
        _toldAt = GameTime.Now;
        foreach (AbstractBattlePlayer player in BattleSteps.Players.Where(static player => player.IsAlive))
        {
            Console.Error.WriteLine(string.Create(CultureInfo.InvariantCulture,
                $"    {GameTime.Now - _begunAt:0} s: {player.GetTeam()} {player.GetVehicleName()} at {player.Vehicle!.GetPosition():0}: {((player.Vehicle as VehicleInitSystem)?.basePawn?.Controller as VehicleBotController)?.GetDebugLabel()}"));
        }
    }

    private static int Count(TeamManager.Team team) => BattleSteps.Players.Count(player => player.IsAlive && player.GetTeam() == team);

    private void OnShot()
    {
        float silence = GameTime.Now - _lastShotAt;
        if (_tells && silence > LongSilence)
            Console.Error.WriteLine(string.Create(CultureInfo.InvariantCulture, $"    {silence:0} s of silence before {GameTime.Now - _begunAt:0} s"));
        LongestSilence = MathF.Max(LongestSilence, silence);
        _lastShotAt = GameTime.Now;
    }

    /// <summary>
    /// The first result stands; later events do not change it.
    /// </summary>
    private void OnResult(ModeShowVictoryOrDefeatEvent result) => IsVictory ??= result.IsVictory;
}
