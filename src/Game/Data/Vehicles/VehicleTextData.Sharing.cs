/*
 * Reads gun, turret and engine parameters from shared data if the vehicle refers to it, or else
 * from its own fields. The first write to a shared part swaps the reference for a private object,
 * so that other vehicles keep their values, and later writes reuse that object. Gun and turret
 * getters return copies, so new values for their fields count only once passed to the matching
 * setter.
 */
namespace Vantrel.Core;

// Copy-on-write for guns, turrets and engines that several vehicles share.
public partial class VehicleTextData
{
    /// <summary>The parameters merged with those of the shared engine. Created on demand.</summary>
    private TankControllerParameter? _merged;
    /// <summary>
    /// True before the first merge and again after SetEngineParam. Hull fields changed directly in
    /// between do not reach the merged object.
    /// </summary>
    private bool _isMergedStale = true;
    private bool _ownsGun, _ownsTurret, _ownsEngine;

    public bool noSharedGunData => sharedGunData is null;
    public bool noSharedTurretData => sharedTurretData is null;

    public virtual TankFireParameter GetTankFireParam() => (sharedGunData?.tankFireParameter ?? TFParameter).Clone();

    /// <summary>
    /// The clone is shallow: its arrays of override ranges are still the source's, so replace an
    /// array instead of editing its elements.
    /// </summary>
    public virtual TurretParameter GetTurretParam() => (sharedTurretData?.turretParameter ?? MTParameter).Clone();

    /// <summary>The parameters of the drive. This is not a copy.</summary>
    public virtual TankControllerParameter GetEngineParam()
    {
        if (PTCParameter.sharedEngineData is not { } engine)
            return PTCParameter;

        _merged ??= new TankControllerParameter();
        if (_isMergedStale)
        {
            _merged.CopyHullFrom(PTCParameter);
            engine.ApplyTankParam(_merged);
            _isMergedStale = false;
        }

        return _merged;
    }

    public void SetTankFireParam(TankFireParameter parameters)
    {
        if (sharedGunData is null)
        {
            TFParameter = parameters.Clone();
            return;
        }

        if (!_ownsGun)
            sharedGunData = new SharedGunData { Name = sharedGunData.Name, comment = sharedGunData.comment };
        _ownsGun = true;
        sharedGunData.tankFireParameter = parameters.Clone();
    }

    public void SetTurretParam(TurretParameter parameters)
    {
        if (sharedTurretData is null)
        {
            MTParameter = parameters.Clone();
            return;
        }

        if (!_ownsTurret)
            sharedTurretData = new SharedTurretData { Name = sharedTurretData.Name, comment = sharedTurretData.comment };
        _ownsTurret = true;
        sharedTurretData.turretParameter = parameters.Clone();
    }

    public void SetEngineParam(TankControllerParameter parameters)
    {
        if (PTCParameter.sharedEngineData is not { } engine)
        {
            // Kept without cloning, unlike guns and turrets, so the caller's later changes to this
            // object reach the vehicle.
            PTCParameter = parameters;
            return;
        }

        _isMergedStale = true;
        PTCParameter.CopyHullFrom(parameters);
        if (!_ownsEngine)
            engine = new SharedEngineData { Name = engine.Name, comment = engine.comment, engineName = engine.engineName };
        _ownsEngine = true;
        engine.CopyFrom(parameters);
        PTCParameter.sharedEngineData = engine;
    }
}
