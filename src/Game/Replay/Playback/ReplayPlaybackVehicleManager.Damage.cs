/*
 * Turns the record of a hit into the info object that the display of internal damage works with.
 * ApplyDamageReplay drops hits that the viewer should not see, converts the recorded points from
 * the victim's space to the world, and raises one event. Victim and watched vehicle are both
 * matched through ResolveVehicle, which also finds vehicles that were removed a moment ago.
 */
using Frontend.Runtime.Impl.GameImpl.Extension;
using Network.Replay;

namespace Vantrel.Core.Replay;

// Shows the recorded effects of shots inside a vehicle.
public sealed partial class ReplayPlaybackVehicleManager
{
    private void ApplyDamageReplay(ReplayDamageReplay shot)
    {
        // In the free views a knockdown by the recording player is matched by its victim, and
        // other hits by their attacker. A victim without a bot point gives no space to convert
        // from, so its hit is dropped too.
        if (ResolveVehicle(shot.VictimEntityId) is not { } victim || !IsOfInterest(shot) || victim.GetBotPoint() is not { } space)
            return;

        InternalModuleDamageInfo info = RecycleClassManager.Get<InternalModuleDamageInfo>();
        info.hitOwner = victim;
        // Stays null if the attacker has no driver or no weapon at that index; the hit is shown
        // all the same.
        info.fireOwner = _drivers.GetValueOrDefault(shot.AttackerEntityId)?.TryGetFireSystem(shot.AttackerFireIndex, out IBaseFireSystem? weapon) == true ? weapon : null;
        info.bulletUid = shot.BulletUid;
        info.knockdownType = (ModuleKnockdownType)shot.KnockdownType;
        // Converted as a direction, unlike the points, so that the vehicle's position does not
        // shift it.
        info.bulletDir = space.DirectionToWorld(shot.BulletDir.ToPoint());
        info.hitPoint = InWorld(shot.HitPoint);
        info.kernelDistance = shot.KernelDistance;
        info.overpressureDistance = shot.OverpressureDistance;
        info.overpressurePoint = InWorld(shot.OverpressurePoint);
        info.overpressureRadius = shot.OverpressureRadius;
        info.isFullPenetration = shot.IsFullPenetration;
        foreach (ReplayDamageReplayShellPoint segment in shot.ShellPoints)
            info.AddShellPoint(InWorld(segment.Start), InWorld(segment.End));
        foreach (ReplayDamageReplayModuleState state in shot.ModuleStates)
            info.damageStateDict[state.ModuleIndex] = (InternalModuleState)state.State;
        info.damagedModuleID.AddRange(shot.DamagedModuleIndices ?? []);
        info.kernelPoints.AddRange(shot.KernelPoints.Select(static point => (point.ShellPointIndex, point.Distance, (EShellPointType)point.ShellPointType)));
        info.kernelModules.AddRange(shot.KernelModules.Select(static module => (module.ModuleOrdinal, module.Distance)));
        info.kernelMovePoints.AddRange(shot.KernelMovePoints.Select(segment => (InWorld(segment.Start), InWorld(segment.End), segment.Distance)));

        InternalDamageReplayEvent.Raise(info, shot.IsLocalPlayerKnockDown);
        // The object goes back to the pool right after the event, so listeners must copy what they
        // want to keep.
        RecycleClassManager.Return(info);

        Vector3 InWorld(Network.Battle.Vector3? point) => space.ToWorld(point.ToPoint());
    }

    /// <summary>
    /// Whether the viewer gets to see this hit. Outside the recorded view, it must concern the vehicle that the viewer watches.
    /// </summary>
    private bool IsOfInterest(ReplayDamageReplay shot) => _cameraManager.ReplayCameraType.Get() == EReplayCameraType.RecordedPlayerCamera ||
        _cameraManager.FocusVehicle.Get() is { } focus && ResolveVehicle(shot.IsLocalPlayerKnockDown ? shot.VictimEntityId : shot.AttackerEntityId) == focus;

    /// <summary>
    /// The second lookup serves hits whose vehicle has already left the list; Exists rejects one
    /// that has since been destroyed.
    /// </summary>
    private BaseInitSystem? ResolveVehicle(int entityId) =>
        TryGetVehicle(entityId, out BaseInitSystem? vehicle) || _justRemovedVehicles.TryGetValue(entityId, out vehicle) && vehicle.Exists() ? vehicle : null;
}
