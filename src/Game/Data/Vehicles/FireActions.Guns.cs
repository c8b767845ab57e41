namespace Vantrel.Core;

/// <summary>A launcher with a visible missile: it disappears at the shot, and the next one appears after the base reload time.</summary>
[StoredName("BMDFireActionData")]
public sealed class BMDFireActionData : TankFireActionData
{
    private TankFire? _gun;

    public override void OnIntialized(TankFire tankFire)
    {
        _gun = tankFire;
        HideUntilLoaded();
    }

    public override void OnBeforeFired() { }

    public override void OnAfterFired() => HideUntilLoaded();

    private void HideUntilLoaded()
    {
        if (_gun is not { baseInitSystem: { } vehicle } gun || gun.fireTransforms[0].gunDym?.Object is not { } missile)
            return;

        missile.Active = false;
        if (!gun.IsBulletOut(gun.currentBulletId))
            ShowAfter(gun.baseReloadTime, vehicle.Object.Token).Forget("Loading a missile");

        async Task ShowAfter(float seconds, CancellationToken token)
        {
            await Frame.Delay(seconds, token);
            missile.Active = true;
        }
    }
}

/// <summary>Fires other guns of the vehicle together with this one, after a delay.</summary>
[StoredName("TwinFireActionData")]
public sealed class TwinFireActionData : TankFireActionData
{
    /// <summary>In seconds.</summary>
    public float twinFireDelay = 0.25f;

    /// <summary>The other guns, by their indices in the vehicle's list of guns.</summary>
    public int twinTurretID;
    public int[] twinTurretIDs = [];

    private TankFire? _gun;

    public override void OnIntialized(TankFire tankFire) => _gun = tankFire;

    public override void OnBeforeFired()
    {
        foreach (int partner in twinTurretIDs.Prepend(twinTurretID))
            FirePartner(partner).Forget("Firing a twin gun");
    }

    public override void OnAfterFired() { }

    private async Task FirePartner(int index)
    {
        // Do nothing if the vehicle is not controlled here: each of its shots is reported.
        if (_gun?.vehicleInitSystem is not { } vehicle || vehicle.basePawn is { IsRemoteControlled: var isElsewhere } && isElsewhere.Get() || index < 0 || index >= vehicle.vehicleComponents.tankfireList.Count)
            return;

        TankFire partner = vehicle.vehicleComponents.tankfireList[index];
        if (!partner.IsReloaded())
            return;

        if (twinFireDelay > 0)
            await Frame.Delay(twinFireDelay, vehicle.Object.Token);
        partner.FireActionToClient(createBullet: true);
    }
}
