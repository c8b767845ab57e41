using Network.Battle;
using Network.Lobby;

namespace Vantrel.Server;

/// <summary>
/// Each kill brings a point. The side in the lead when the time is up wins or, except in endless battles, the first with enough points.
/// </summary>
internal sealed class TotalWarRules : ModeRules
{
    private readonly TotalWarGameBattleSetting _setting;
    private readonly double _end;

    public TotalWarRules(BattleRoom room, TotalWarGameBattleSetting setting) : base(room)
    {
        _setting = setting;
        _end = setting.IsEndless ? room.Settings.EndlessTime : room.Settings.TotalWarTime;
        Score.RedTeamTotalScore = Score.BlueTeamTotalScore = setting.IsEndless ? 0 : room.Settings.TotalWarKills;
    }

    public override ETeam TeamForPerson(ETeam? before) => _setting.IsPve ? ETeam.ETeamRed : base.TeamForPerson(before);

    public override ETeam TeamForBot() => _setting.IsPve ? ETeam.ETeamBlue : base.TeamForBot();

    public override void OnKilled(BattleVehicle vehicle) => ScoreKill(vehicle);

    public override void Describe(GameModeState state) => state.OptTotalWarGameModeState = new TotalWarGameModeState { LeftTime = _end - Room.Now };

    public override ETeam? Tick(double seconds) =>
        Room.Now >= _end || !_setting.IsEndless && MathF.Max(Score.RedTeamScore, Score.BlueTeamScore) >= Room.Settings.TotalWarKills ? FindLeader() : null;
}
