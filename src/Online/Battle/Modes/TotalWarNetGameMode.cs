using Network.Battle;
using Network.Common;
using Network.Lobby;

namespace Frontend.Runtime.Impl.GameImpl.Battle;

/// <summary>
/// Two teams count kills until the time is over or, except in endless battles, until one has enough. Players choose a new vehicle after each loss.
/// </summary>
public sealed class TotalWarNetGameMode(TotalWarGameBattleSetting setting) : AbstractPickNetGameMode
{
    private double _leftTime;

    public TotalWarGameBattleSetting Setting { get; } = setting;

    public override string GetModeName() => "Skirmish";
    public override string GetModeDescription() => "SkirmishFullDes";

    /// <summary>The remaining time of the battle, in seconds.</summary>
    public override float GetPassTime() => (float)_leftTime;

    public void SetLeftTime(double leftTime) => _leftTime = leftTime;

    public override void SetSnapshot(BattleSnapshot snapshot)
    {
        base.SetSnapshot(snapshot);
        _leftTime = snapshot.GameModeState!.OptTotalWarGameModeState!.LeftTime;
    }

    public override void ServerTick(float deltaTime)
    {
        base.ServerTick(deltaTime);
        _leftTime -= deltaTime;
    }
}
