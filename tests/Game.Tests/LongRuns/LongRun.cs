using Avalonia.Controls;
using Avalonia.LogicalTree;
using Vantrel.Core;
using Vantrel.Core.AssetSystem;
using Vantrel.Core.Data;
using Vantrel.Core.GameMode;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;

namespace Vantrel.Tests.LongRuns;

/// <summary>
/// Plays the game for a long time: from the garage into a battle and back, again and again, with changing modes and maps. Nearly
/// everything is done with clicks and keys.
/// </summary>
internal sealed partial class LongRun : IDisposable
{
    private const float LoadTimeout = 60;

    private readonly Rand _whim;
    private readonly List<WeakReference> _vehicles = [];
    private int _battles;

    public LongRun(ulong seed)
    {
        _whim = new Rand(~seed);
        Game = HeadlessGame.StartAsPlayer(seed);
        Game.Click(Game.View<LoginPanel_ViewBinding>().OfflineLoginButton);
        Game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, LoadTimeout);
        Game.Click(Game.View<LoginPanel_ViewBinding>().PlayButton);
        WaitForGarage();
    }

    public HeadlessGame Game { get; }

    /// <summary>The logged errors, except for waves that this player is too clumsy to clear in time.</summary>
    public string[] Errors => [.. Game.Errors.Where(static error => !error.EndsWith("force clearing"))];

    /// <summary>Whether rules, maps, weather, sizes and vehicles are random.</summary>
    public bool ChangesSettings { get; init; }

    /// <summary>Plays the next battle to its result, or leaves it when the time is over, and returns to the garage.</summary>
    /// <returns>A description of the battle and its result.</returns>
    public string Play(float atMostSeconds)
    {
        Enter();
        BaseGameMode mode = GameModeManager.Instance.GetGameMode() ?? throw new InvalidOperationException($"The battle has not begun: {string.Join('\n', Game.Errors)}");
        string what = $"{mode.GetModeName()} on {MapDataManager.Instance.GetMapName()}, {GameDataManager.DamageMode}, {WeatherSystem.Instance.CurrentWeather}";
        double start = Game.Host.Now;
        var player = new RestlessPlayer(Game, _whim) { TriesVehicles = ChangesSettings };
        using var onlooker = new Onlooker();
        for (float seconds = 0; seconds < atMostSeconds && !GameModeManager.Instance.IsBattleResulted; seconds = (float)(Game.Host.Now - start))
        {
            player.Act();
            onlooker.Look();
        }

        player.LetGoOfAll();
        _vehicles.AddRange(onlooker.Units.Select(static unit => new WeakReference(unit)));
        string end = GameModeManager.Instance.IsBattleResulted && GameModeManager.HasActiveGameMode ? "decided" : "left";
        string course = $"{end} after {Game.Host.Now - start:0} s, {BattleRewardData.battleRewardQueue.Sum(static life => life.damage)} damage by the player, {onlooker}";
        Leave();
        _battles++;
        return $"{what}: {course}";
    }

    /// <summary>Builds a vehicle in the workshop unless it exists, drives it there and returns to the garage.</summary>
    /// <param name="look">Called during the drive.</param>
    public void Build(string name, Action look)
    {
        Game.Click(Game.View<GaragePanel_ViewBinding>().TankWorkshopButton);
        Game.RunUntil(static () => IsShown(UDocUIEnum.VEHICLE_WORKSHOP_UI), LoadTimeout);
        var mode = (VehicleDIYGameMode)GameModeManager.Instance.GetGameMode()!;
        if (UserDIYDataManager.Instance.GetYamlVehicleInfo(name) is null)
        {
            string parent = "";
            foreach (DIYDataEnum kind in (ReadOnlySpan<DIYDataEnum>)[DIYDataEnum.Hull, DIYDataEnum.Turret, DIYDataEnum.Gun])
            {
                Finish(mode.EquipAsync(DIYDataManager.Instance.datas.Find(part => part.GetDataType() == kind)!.itemGUID, parent, 0, isMain: true));
                parent = mode.GetRules()[^1].ruleGuid;
            }

            Finish(mode.SaveVehicleAsync(name, overwrite: false, thumbnail: false));
        }

        Finish(mode.LoadVehicleAsync(name));
        mode.EnterTestDrive();
        Game.RunUntil(static () => GameModeManager.Instance.TryGetMainPlayer(out AbstractBattlePlayer? player) && player.Vehicle is { IsLoaded: true }, LoadTimeout);
        Game.Run(1);
        look();
        mode.ExitTestDrive();
        Game.RunUntil(() => !mode.CurTestDrive.Get() && !mode.IsBusy, LoadTimeout);
        GameModeManager.Instance.ExitGameMode();
        WaitForGarage();
    }

    /// <summary>Counts the resources that are in use in the garage now.</summary>
    public ResourceCounts Count() => ResourceCounts.Take(Game, _vehicles);

    public void Dispose() => Game.Dispose();

    private static bool IsShown(UDocUIEnum screen) => UDocUIManager.Instance.IsUIShown(screen);

    private void Leave()
    {
        if (GameModeManager.HasActiveGameMode && GameModeManager.Instance.IsBattleResulted)
        {
            Button next = Game.View<GameModePanel_ViewBinding>().NextButton;
            Game.RunUntil(() => Game.IsSeen(next), atMostSeconds: 10);
            Game.LetSettle();
            Game.Click(next);
            Game.RunUntil(() => !GameModeManager.HasActiveGameMode, atMostSeconds: 1);
        }
        else if (GameModeManager.HasActiveGameMode)
        {
            GameModeManager.Instance.ExitGameMode();
        }

        Game.GoOnToGarage();
        WaitForGarage();
    }

    private void Finish(Task task) => Game.RunUntil(() => task.IsCompleted, LoadTimeout);

    private void WaitForGarage()
    {
        Game.RunUntil(() => IsShown(UDocUIEnum.GARAGE_PANEL) && GarageManager.Instance.GetVehicle() is { IsLoaded: true }, LoadTimeout);
        Game.Run(1);
    }
}
