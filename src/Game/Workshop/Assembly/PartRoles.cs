/*
 * Sorts a vehicle's parts into roles. The main parts, charges, trailers and turret action are
 * looked up once, at construction, while the further turrets and guns are searched for again on
 * each access and exclude the main one by its binding. A role that no part fills holds a default
 * FoundPart, so callers test its Data or Binding.
 */
namespace Vantrel.Core;

/// <summary>Finds the hull, turrets, guns and trailers among the parts of a vehicle.</summary>
internal sealed class PartRoles(DIYRuntimeBindingData[] bindings)
{
    /// <summary>
    /// A hull that FindMainData returns with a binding wins; otherwise the first part with track
    /// hull data is taken.
    /// </summary>
    public FoundPart<ITrackHullData, ITrackHullReference> Hull { get; } =
        DIYCreateVehicleUtil.FindMainData<ITrackHullData, ITrackHullReference>(bindings) is { Binding: not null } marked ? marked : DIYCreateVehicleUtil.FindDataList<ITrackHullData, ITrackHullReference>(bindings).FirstOrDefault();
    /// <summary>
    /// If there is no main turret, its binding is null and FurtherTurrets yields all turrets found.
    /// Guns behave alike.
    /// </summary>
    public FoundPart<DIYTurretData, DIYTurretReference> Turret { get; } = Find<DIYTurretData, DIYTurretReference>(bindings, MainParts.FindTurret);
    public FoundPart<DIYGunData, DIYGunReference> Gun { get; } = Find<DIYGunData, DIYGunReference>(bindings, MainParts.FindGun);
    public FoundPart<DIYSightData, DIYBaseReference> Sight { get; } = DIYCreateVehicleUtil.FindDataList<DIYSightData, DIYBaseReference>(bindings).FirstOrDefault();
    public List<FoundPart<DIYSelfExplosionData, DIYSelfExplosionReference>> Charges { get; } = DIYCreateVehicleUtil.FindDataList<DIYSelfExplosionData, DIYSelfExplosionReference>(bindings);
    public List<FoundPart<DIYTrailerData, DIYTrailerReference>> Trailers { get; } = DIYCreateVehicleUtil.FindDataList<DIYTrailerData, DIYTrailerReference>(bindings);

    /// <summary>All turrets except the main one.</summary>
    public IEnumerable<FoundPart<DIYTurretData, DIYTurretReference>> FurtherTurrets =>
        DIYCreateVehicleUtil.FindDataList<DIYTurretData, DIYTurretReference>(bindings).Where(turret => turret.Binding != Turret.Binding);

    /// <summary>All guns except the main one.</summary>
    public IEnumerable<FoundPart<DIYGunData, DIYGunReference>> FurtherGuns =>
        DIYCreateVehicleUtil.FindDataList<DIYGunData, DIYGunReference>(bindings).Where(gun => gun.Binding != Gun.Binding);

    /// <summary>The part that gives the main turret a special aiming mode.</summary>
    public DIYUserDefined.Rule? TurretAction { get; } = Array.Find(bindings, static binding => binding.baseData is DIYTurretActionData)?.rule;

    /// <summary>
    /// The main part is chosen among the rules of all parts, then traced back to its part by
    /// comparing rules. If nothing was chosen, or the chosen part lacks the requested data or
    /// reference type, the result is the default.
    /// </summary>
    private static FoundPart<TData, TRef> Find<TData, TRef>(DIYRuntimeBindingData[] bindings, Func<DIYUserDefined.Rule[], DIYUserDefined.Rule?> findMain) where TData : class where TRef : class
    {
        DIYUserDefined.Rule? main = findMain(Array.ConvertAll(bindings, static binding => binding.rule));
        return DIYCreateVehicleUtil.FindDataList<TData, TRef>(bindings).Find(part => part.Binding!.rule == main);
    }
}
