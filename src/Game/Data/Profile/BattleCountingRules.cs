namespace Vantrel.Core;

/// <summary>
/// What counts in the player's figures. Rewards, friendship, titles, the profile and the account all go by what is asked here, so that
/// none of them knows of a battle, a life or a hit that the others do not.
/// </summary>
public static class BattleCountingRules
{
    /// <summary>The clock of battles and of playing time, in seconds.</summary>
    public static double Now => GameTime.Played;

    /// <summary>What goes on now is a battle: no editor, test field or replay. It still is while the player is on his way out.</summary>
    public static bool IsBattle => GameModeManager.Instance.HasBattleReward();

    /// <summary>
    /// The player has part in the result. Into a room one can also come when its battle is over, and then it was that of others; who comes back
    /// into his own has fought before.
    /// </summary>
    public static bool HasFought =>
        IsBattle && (GameDataManager.OfflineMode.Get() || GameModeManager.Instance.TryGetMainPlayer(out AbstractBattlePlayer? player) && (player.VehicleInfo is not null || player.GetTotalDamage() > 0));

    /// <summary>What the player does with this unit is one of his lives.</summary>
    public static bool CountsAsLife(BaseInitSystem unit) => IsBattle && !unit.SkipBattleRecord;

    /// <summary>
    /// A shot into this unit is a hit, or a kill: it lives, and is no friend. Charges that blow up a vehicle do not ask for friends, and who is
    /// on no side, like a vehicle in the garage, has none.
    /// </summary>
    public static bool CountsAsHit(IBaseFireSystem? weapon, BaseInitSystem unit) => unit.basePawn is { isDestroyed: false } &&
        (weapon is VehicleSelfExplosionFireSystem || unit.OwnerTeam == TeamManager.Team.none || weapon?.baseInitSystem?.OwnerTeam != unit.OwnerTeam);
}
