/*
 * Turns the result of one shot inside a vehicle into a record for the replay. ToReplay copies the
 * plain values first, then fills the lists entry by entry, sending each position through its local
 * function Local. Points and directions end up relative to the victim's transform, so the record
 * does not depend on where the vehicle stood in the world.
 */
using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Replay;
using Battle = Network.Battle;

namespace Vantrel.Core.Replay;

/// <summary>Converts the effects of a shot inside a vehicle to a record.</summary>
internal static class ReplayDamageConvert
{
    /// <param name="space">A transform of the victim, to which all positions are relative.</param>
    public static ReplayDamageReplay ToReplay(InternalModuleDamageInfo shot, BaseInitSystem victim, Transform space, bool isLocalPlayerKnockDown)
    {
        // A missing link anywhere in the owner's chain yields null, so a shot without a known
        // owner is recorded with -1 for attacker and weapon. The victim has no such fallback and
        // must not be null. The direction goes through DirectionToLocal and not Local, because a
        // direction must not be shifted by the vehicle's position.
        var replay = new ReplayDamageReplay
        {
            AttackerEntityId = (int)(shot.fireOwner?.baseInitSystem?.GetIndex() ?? -1),
            AttackerFireIndex = (int)(shot.fireOwner?.GetIndex() ?? -1),
            VictimEntityId = (int)victim.GetIndex(),
            BulletUid = shot.bulletUid,
            KnockdownType = (int)shot.knockdownType,
            IsLocalPlayerKnockDown = isLocalPlayerKnockDown,
            BulletDir = BattleExtension.ToBattle(space.DirectionToLocal(shot.bulletDir)),
            HitPoint = Local(shot.hitPoint),
            DamagedModuleIndices = [.. shot.damagedModuleID],
            KernelDistance = shot.kernelDistance,
            OverpressureDistance = shot.overpressureDistance,
            OverpressurePoint = Local(shot.overpressurePoint),
            OverpressureRadius = shot.overpressureRadius,
            IsFullPenetration = shot.isFullPenetration
        };
        foreach ((Vector3 start, Vector3 end) in shot.shellPoints)
            replay.ShellPoints.Add(new ReplayDamageReplayShellPoint { Start = Local(start), End = Local(end) });
        foreach ((int module, InternalModuleState state) in shot.damageStateDict)
            replay.ModuleStates.Add(new ReplayDamageReplayModuleState { ModuleIndex = module, State = (int)state });
        // Indices and distances do not depend on the frame of reference, so they are copied
        // without Local.
        foreach ((int segment, float distance, EShellPointType type) in shot.kernelPoints)
            replay.KernelPoints.Add(new ReplayDamageReplayKernelPoint { ShellPointIndex = segment, Distance = distance, ShellPointType = (int)type });
        foreach ((int ordinal, float distance) in shot.kernelModules)
            replay.KernelModules.Add(new ReplayDamageReplayKernelModule { ModuleOrdinal = ordinal, Distance = distance });
        foreach ((Vector3 from, Vector3 to, float distance) in shot.kernelMovePoints)
            replay.KernelMovePoints.Add(new ReplayDamageReplayKernelMovePoint { Start = Local(from), End = Local(to), Distance = distance });
        return replay;

        // Changes to the victim's space first and to the record's vector type second. A hit
        // exactly at the origin of space becomes (0, 0, 0) wherever the vehicle stands.
        Battle.Vector3 Local(Vector3 position) => BattleExtension.ToBattle(space.ToLocal(position));
    }
}
