/*
 * Keeps a comparable picture of a battle and prints it as lines of text. Now builds it from the
 * live scene, while Take builds it step by step from replay records, and both end in Lines, so
 * equal states give equal text. Misses then reports the lines from the records that the live
 * battle does not confirm. Records have to be taken in their order, since later ones refer to
 * units that earlier ones have added.
 */
using Network.Replay;
using Vantrel.Core;
using Vantrel.Core.Replay;

namespace Vantrel.Tests;

/// <summary>The state of a battle: once from the running game, once from the records of a replay.</summary>
internal sealed class BattleLog
{
    /// <summary>
    /// Stands for the ammunition of a charged energy weapon. Charging takes shells from the stock without a shot, which records show later.
    /// </summary>
    private const string Magazine = "in a magazine";

    /// <summary>
    /// Sorted by id, so the order of the lines does not depend on the order in which units
    /// appeared.
    /// </summary>
    private readonly SortedDictionary<int, Unit> _units = [];
    private readonly SortedDictionary<int, string> _zones = [];
    private string? _score;

    /// <summary>The state of the running battle.</summary>
    public static string[] Now((int Friends, int Enemies) score)
    {
        // Written with a colon, as Take joins the scores of a record, so that the two texts can be
        // equal.
        var log = new BattleLog { _score = $"{score.Friends}:{score.Enemies}" };
        foreach (BaseInitSystem unit in Vantrel.Engine.Scene.Collect<BaseInitSystem>().Where(static unit => unit.IsAlive && unit is IReplayTrackableVehicle))
        {
            var told = new Unit { HitPoints = unit.basePawn!.hp.Get() };
            // Only modules that are not in good state are noted. SetModule follows the same rule
            // by removing a module once it is good again.
            foreach (InternalModule module in VehicleModuleUtil.GetModules(unit).Where(static module => module.Component?.GetModuleState() != InternalModuleState.Good))
                told.Modules[(int)module.GetIndex()] = (int)module.Component!.GetModuleState();
            // A unit that is not a VehicleInitSystem simply gets no gun lines.
            foreach (TankFire gun in (unit as VehicleInitSystem)?.vehicleComponents.tankfireList ?? [])
                told.Shells[(int)gun.GetIndex()] = gun.ReloadPlugin is { HoldsPaidShots: true } ? Magazine : string.Join(',', gun.bulletCountList);
            log._units.Add((int)unit.GetIndex(), told);
        }

        foreach (CaptureZoneInfo zone in CaptureZoneManager.Instance.GetCaptureZoneInfos())
            log._zones.Add((int)zone.GetIndex(), $"{zone.capturingTeam}");
        return [.. log.Lines()];
    }

    /// <summary>Applies one record. A keyframe must agree with the records before it.</summary>
    public void Take(ReplayEnvelope envelope)
    {
        switch ((ReplayMsgType)envelope.MsgType)
        {
            case ReplayMsgType.ReplayMsgTypeVehicleSpawned:
                // Add throws if the replay reports the same unit twice without removing it in
                // between.
                _units.Add(Body<ReplayVehicleSpawned>().EntityId, new Unit());
                break;
            case ReplayMsgType.ReplayMsgTypeVehicleRemoved:
                _units.Remove(Body<ReplayVehicleRemoved>().EntityId);
                break;
            case ReplayMsgType.ReplayMsgTypeDamage:
                var hit = Body<ReplayDamageEvent>();
                // The lookup throws for a unit that has not been spawned or is already removed, so
                // a record out of order fails the test.
                _units[hit.VictimEntityId].HitPoints = hit.HpAfter;
                break;
            case ReplayMsgType.ReplayMsgTypeModuleStateChanged:
                var module = Body<ReplayModuleStateChanged>();
                _units[module.EntityId].SetModule(module.ModuleIndex, module.State);
                break;
            case ReplayMsgType.ReplayMsgTypeFire:
                var shot = Body<ReplayFireEvent>();
                // The record carries the complete stock of the gun after the shot, so it replaces
                // the old text and nothing is subtracted.
                _units[shot.EntityId].Shells[shot.FireId] = string.Join(',', shot.WeaponState!.BulletCounts!);
                break;
            case ReplayMsgType.ReplayMsgTypeModeScore:
                _score = string.Join(':', Body<ReplayModeScore>().Scores.Select(static team => team.Score));
                break;
            case ReplayMsgType.ReplayMsgTypeCaptureZoneState:
                var zone = Body<ReplayCaptureZoneState>();
                // The number is cast to the enum so that it prints the same team name as the live
                // zone does.
                _zones[zone.ZoneIndex] = $"{(TeamManager.Team)zone.OwnerTeam}";
                break;
            case ReplayMsgType.ReplayMsgTypeKeyframe:
                Take(Body<ReplayKeyframe>());
                break;
        }

        T Body<T>() where T : WireRecord, new() => ReplayFileFormat.DecodeBody<T>(envelope);
    }

    /// <summary>The lines of this log that contradict the running battle.</summary>
    public IEnumerable<string> Misses(string[] now) => Lines().Except(now).Where(line => !now.Contains($"{line[..line.LastIndexOf(':')]}: {Magazine}"));

    /// <summary>The log line by line. Facts without a record are missing.</summary>
    private IEnumerable<string> Lines()
    {
        yield return $"alive: {string.Join(' ', _units.Keys)}";
        // Misses looks only at lines that exist here. Leaving out a score or hit points that no
        // record has told yet therefore cannot count as a contradiction.
        if (_score is not null)
            yield return $"score: {_score}";
        foreach ((int id, string owner) in _zones)
            yield return $"zone {id}: {owner}";
        foreach ((int id, Unit unit) in _units)
        {
            yield return $"{id} modules: {string.Join(' ', unit.Modules.Select(static module => $"{module.Key}={module.Value}"))}";
            if (unit.HitPoints is { } left)
                yield return $"{id} hit points: {left}";
            // Shell counts are joined by commas, so the last colon of the line is the one before
            // them. Misses relies on that: it cuts "12 gun 0: 5,3" there and also accepts "12 gun
            // 0: in a magazine".
            foreach ((int gun, string shells) in unit.Shells)
                yield return $"{id} gun {gun}: {shells}";
        }
    }

    /// <summary>
    /// Compares living units, known hit points and damaged modules with the keyframe, then adopts
    /// its hit points and shells. Shells are taken over without a comparison, because they can
    /// change without a record.
    /// </summary>
    private void Take(ReplayKeyframe keyframe)
    {
        ReplayKeyframeVehicle[] living = [.. keyframe.Vehicles.Where(static vehicle => !vehicle.IsDestroyed)];
        // Both sides are in ascending order of id, so this compares the sets of units.
        Xunit.Assert.Equal(_units.Keys, living.Select(static vehicle => vehicle.EntityId).Order());
        foreach (ReplayKeyframeVehicle vehicle in living)
        {
            Unit unit = _units[vehicle.EntityId];
            // Hit points not known yet are compared with the keyframe's own value, which passes.
            // Known ones must be equal.
            Xunit.Assert.Equal(unit.HitPoints ?? vehicle.CurrentHitPoint, vehicle.CurrentHitPoint);
            // Holds only if the keyframe, too, lists no modules in good state.
            Xunit.Assert.Equal(unit.Modules, new SortedDictionary<int, int>(vehicle.Modules.ToDictionary(static module => module.ModuleIndex, static module => module.State)));
            unit.HitPoints = vehicle.CurrentHitPoint;
            foreach (ReplayWeaponState weapon in vehicle.WeaponStates)
                unit.Shells[weapon.FireId] = string.Join(',', weapon.BulletCounts!);
        }
    }

    private sealed class Unit
    {
        public readonly SortedDictionary<int, int> Modules = [];
        public readonly SortedDictionary<int, string> Shells = [];
        /// <summary>
        /// Null until a damage record or a keyframe has told the value.
        /// </summary>
        public int? HitPoints;

        public void SetModule(int index, int state)
        {
            if (state == (int)InternalModuleState.Good)
                Modules.Remove(index);
            else
                Modules[index] = state;
        }
    }
}
