using Network.Battle;
using Network.Common;

namespace Vantrel.Server;

// Hits, losses and the credit for kills.
internal sealed partial class BattleRoom
{
    /// <summary>
    /// Seconds by which a decided battle goes on after a driver has reported a loss, so that the logic host can name the killer: a holed boat goes
    /// down late.
    /// </summary>
    private const double KillReportGrace = 1;

    private readonly Dictionary<string, (AccountInfo Reported, Dictionary<ulong, Reporter> Reporters)> _reports = [];

    /// <summary>Reported players, with one report from each subnet.</summary>
    public IEnumerable<(AccountInfo Reported, Dictionary<ulong, Reporter> Reporters)> Reports => _reports.Values;

    private double _verdictUntil;

    private void Hit(BattleVehicle shooter, int weapon, BattleVehicle target)
    {
        if (shooter.Owner.Team != target.Owner.Team && !target.IsKillReported)
            (target.LastHitBy, target.LastHitWith, target.LastHitAt) = (shooter, weapon, Now);
    }

    /// <summary>
    /// Handles the loss of a vehicle. The host, the driver and a player who gives up may all report the same loss: only the first report
    /// counts.
    /// </summary>
    private void Destroy(BattleVehicle vehicle)
    {
        if (vehicle.IsDestroyed)
            return;

        vehicle.IsDestroyed = true;
        vehicle.LostOrder = ++_order;
        vehicle.Owner.LostAt = Now;
        if (vehicle.IsAircraft)
            vehicle.Owner.AircraftLostAt = Now;

        AwardKill(vehicle);
        BroadcastAbout(vehicle, new RspBroadcastPlayerDestroyed { VehicleId = vehicle.Id });
        Broadcast(new RspBroadcastChat
        {
            ChatType = EChatType.EChatTypeKillInfo,
            Text = $"{vehicle.Killer?.NickName} » {vehicle.Owner.NickName}".TrimStart(),
            PlayerId = vehicle.Killer?.Id ?? 0
        });
    }

    /// <summary>
    /// Credits a kill, once for each vehicle. Without a recent hit by an enemy it scores nothing: otherwise a player could give up tank after
    /// tank, and make their own side lose.
    /// </summary>
    private void AwardKill(BattleVehicle lost)
    {
        if (lost.Killer is not null || lost.LastHitBy is not { } shooter || Now - lost.LastHitAt > _settings.KillMemory)
            return;

        lost.Killer = shooter.Owner;
        if (lost.IsKillReported ? lost.IsKillCounted : !shooter.IsDestroyed)
        {
            lost.Killer.Kills++;
            _isScoreDirty = true;
            if (!lost.IsKillReported)
                BroadcastKill(shooter, lost);
        }

        _mode.OnKilled(lost);
    }

    /// <summary>
    /// Reports a kill for which the logic host named nobody, for example if a player left after a hit. Games count only reported kills.
    /// </summary>
    private void BroadcastKill(BattleVehicle shooter, BattleVehicle lost)
    {
        lost.IsKillReported = true;
        BroadcastAbout(shooter, new RspHostPlayerBaseFire
        {
            VehicleId = shooter.Id,
            BaseFire = new BaseFireCallback { FireCallbackType = EBaseFireCallback.EBaseFireCallbackDestroyed, FireIndex = lost.LastHitWith, HitVehicleId = lost.Id }
        });
    }

    private void Report(HumanPlayer reporter, CmdReportUser report)
    {
        if (!_everybody.TryGetValue(report.PlayerId, out AccountInfo? reported) || reported.DeviceUid == reporter.UserKey)
            return;

        // Collect reports by user key, since a player who comes back has another ID in the battle.
        if (!_reports.TryGetValue(reported.DeviceUid, out (AccountInfo, Dictionary<ulong, Reporter> Reporters) reports))
            _reports.Add(reported.DeviceUid, reports = (reported, []));
        if (reports.Reporters.Count < MessageBounds.MAX_REPORTERS && !reports.Reporters.Values.Any(other => other.AccountInfo!.DeviceUid == reporter.UserKey))
            reports.Reporters.TryAdd(reporter.Link.Subnet,
                new Reporter { AccountInfo = ToAccount(reporter), Reason = MessageBounds.ClampName(report.Reason, MessageBounds.REPORT_REASON) });
    }

    /// <summary>Describes a player as lobby and battle servers do among themselves, without any credentials.</summary>
    private static AccountInfo ToAccount(HumanPlayer player) => new() { DeviceUid = player.UserKey, NickName = player.NickName };
}
