namespace Vantrel.Core;

public readonly record struct GunMarkComponentConfig(VehicleInitSystem vehicle);

/// <summary>Projects the player's gun mark onto both sides of the main gun's barrel, where it recoils with it.</summary>
public sealed class GunMarkComponent : GameComponent<GunMarkComponentConfig>
{
    private const float GunMarkProjectorDepth = 0.4f;

    private readonly Lifetime _applying = new();

    /// <summary>One projector for each side of the barrel; the second one is mirrored.</summary>
    private readonly List<DecalProjector> _projectors = [];

    private Transform? _gunMarkFollowGunDym, _gunMarkFollowFfPoint;

    private VehicleGunMarkData? GunMarkData => Config.vehicle.vehicleGunMarkData;

    /// <summary>Replaces the shown mark by the one in the record. Shows none if its texture or the main gun is missing.</summary>
    public async Task AsyncApplyGunMark()
    {
        RemoveGunMark();
        if (GunMarkData is not { } mark || GunMarkManager.Instance.GetTexture(mark.gunMarkDataGuid, mark.variantIndex) is not { } texture)
            return;
        if (Config.vehicle.vehicleComponents.mainTankFire?.Config is not { ffPoint: { } muzzle } gun)
            return;

        CancellationToken token = _applying.Begin();
        (_gunMarkFollowGunDym, _gunMarkFollowFfPoint) = (gun.gunDym ?? muzzle, muzzle);
        DecalReferenceComponent.Ensure(Config.vehicle.Object);
        while (_projectors.Count < 2)
        {
            DecalProjector projector = (await VehicleDecalComponent.AsyncCreateDecalProjector(texture, null, token)).GetBelow<DecalProjector>()!;
            (projector.Pivot, projector.Receivers) = (Vector3.Zero, VehicleDecalComponent.ReceiversOf(Config.vehicle, _gunMarkFollowGunDym));
            _projectors.Add(projector);
        }

        if (_projectors[1].Material is { } mirrored)
            VehicleDecalComponent.SetDecalMirroredX(mirrored);
        UpdateGunMarkParams();
    }

    /// <summary>Removes the mark, or cancels its loading.</summary>
    public void RemoveGunMark()
    {
        _applying.End();
        _projectors.ForEach(static projector => VehicleDecalComponent.DestroyDecalProjector(projector.Transform.Parent?.Object));
        _projectors.Clear();
        (_gunMarkFollowGunDym, _gunMarkFollowFfPoint) = (null, null);
    }

    /// <summary>Applies the position and size in the record.</summary>
    public void UpdateGunMarkParams()
    {
        if (GunMarkData is not { } mark || _gunMarkFollowGunDym is not { } barrel || _gunMarkFollowFfPoint is not { } muzzle)
            return;

        Vector3 center = muzzle.Position - muzzle.Forward * mark.forwardOffset + muzzle.Up * mark.verticalOffset;
        foreach ((int side, DecalProjector projector) in _projectors.Index())
        {
            Transform node = projector.Transform.Parent!;
            node.SetPose(center, barrel.Rotation * Turn.Euler(-90, side == 0 ? -90 : 90, 0));
            node.SetParent(barrel);
            projector.Size = new Vector3(mark.scale, mark.scale, GunMarkProjectorDepth);
        }
    }

    public override void OnActivate()
    {
        base.OnActivate();
        AsyncApplyGunMark().Forget("Painting a gun mark");
    }

    public override void OnDeactivate()
    {
        RemoveGunMark();
        base.OnDeactivate();
    }
}
