namespace Vantrel.Core;

// Parts of a vehicle that scripts add.
public sealed partial class VehicleInitSystem
{
    /// <summary>Creates a scripted drive, alone or beside the vehicle's other drives.</summary>
    private void CreateLuaDrive(MultiInputWrapperManageComponent input)
    {
        LuaControllableVehicleInstanceData data = vehicleTextData!.LuaVehicleControllerParameter.luaControllableVehicle;
        if (data.luaControllableVehicle is not { } script)
            throw new InvalidOperationException("it is to be driven by a script, and names none");

        LuaBehaviorComponent behavior = Entity!.Add<LuaBehaviorComponent>();
        behavior.InitDynamic(script, data.instanceLuaProperty);
        if (behavior.Instance is not { } table)
            throw new InvalidOperationException($"the script that drives it has failed: {script.Name}");

        table.Set("vehicle", this);
        input.AddMapping(new GroundVehicleInputWrapper(Entity.Add<LuaVehicleController, LuaVehicleControllerConfig>(new() { script = table })));
    }

    /// <summary>Attaches the scripts of the vehicle and of its parts when the vehicle is loaded.</summary>
    private void RegisterLuaBehaviors() => OnVehicleLoaded.AddListener(() =>
    {
        AttachLuaBehaviors(vehicleTextData!.vehicleLuaBehaviors);
        foreach (TankFire gun in vehicleComponents.tankfireList)
            AttachLuaBehaviors(gun.tankFireParam!.vehicleLuaBehaviors, "tankFire", gun);
        foreach (TurretController turret in vehicleComponents.turretControllerList)
            AttachLuaBehaviors(turret.turretParams.vehicleLuaBehaviors, "turretController", turret);
        foreach (DIYVehicleLuaBehavior part in diyReferenceManager?.diyVehicleLuaBehaviors ?? [])
            AttachLuaBehaviors(part.LuaBehaviors, "part", part.Root);
    });
}
