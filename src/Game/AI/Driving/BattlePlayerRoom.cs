namespace Vantrel.Core;

public static class BattlePlayerRoom
{
    /// <summary>Whether bots have to mind where the player is. A free camera is a living player too, but is in nobody's way.</summary>
    public static bool TakesUpRoom(this AbstractBattlePlayer player) => player.IsAlive && player.Vehicle is not FreeCameraInitSystem;
}
