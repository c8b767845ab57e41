using System.Numerics;
using Vantrel.Core;
using Vantrel.Engine;
using Vantrel.Tests.UI.Framework;

namespace Vantrel.Tests.GameMode;

/// <summary>The whole game with its content, ready for battles one after the other.</summary>
internal sealed class Battlefield : IDisposable
{
    private const float LoadTimeout = 60;

    public Battlefield(ulong seed = 1, Edition? edition = null)
    {
        Game = HeadlessGame.Start(seed, edition);
        Game.RunUntil(() => AbstractStartUp.IsRuntimeLoaded, atMostSeconds: LoadTimeout);
    }

    public static VehicleInfo AnyTank => TestField.Info("is3");

    public HeadlessGame Game { get; }

    /// <summary>Enters a mode and waits for its battlefield.</summary>
    public T Enter<T>(T mode, string map = "river-valley") where T : BaseGameMode => Game.Enter(mode, MapDataManager.Instance.GetMapDataByGuid(map));

    /// <summary>Adds a bot with a tank that stays at a position.</summary>
    public OfflineBotBattlePlayer Spawn(int uid, TeamManager.Team team, Vector3 place)
    {
        OfflineBotBattlePlayer bot = BattlePlayerManager.Instance.CreateOfflineBotPlayer(uid, $"Bot {uid}", null);
        bot.BotTeam = team;
        bot.IsIdle = true;
        GameModeManager.Instance.AddBattlePlayer(bot);
        bot.CreateVehicle(AnyTank, place, Quaternion.Identity);
        Game.RunUntil(() => bot.IsAlive, atMostSeconds: LoadTimeout);
        return bot;
    }

    /// <summary>Leaves the mode and goes back to the garage.</summary>
    public void Leave()
    {
        GameModeManager.Instance.ExitGameMode();
        Game.GoOnToGarage();
        Game.Run(1);
    }

    public void Dispose() => Game.Dispose();
}
