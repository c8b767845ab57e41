namespace Vantrel.Core.Data;

/// <summary>Converts between the values of a hull or running gear and the parameters of the vehicle's drive.</summary>
public static class DIYTrackUtil
{
    /// <summary>Sets the values of an untouched record to those of the part.</summary>
    public static void SetDefaultProperty(ITrackHullProperty property, TankControllerParameter tankControllerParameter)
    {
        TankControllerParameter drive = CopyWithEngine(tankControllerParameter);
        property.GetEngineTorque().SetValue(drive.engineTorque);
        property.GetReversingEngineTorque().SetValue(drive.reversingEngineTorque);
        property.GetBrakeTorque().SetValue(drive.brakeTorque);
        property.GetMaxSpeed().SetValue(drive.maxSpeed);
        property.GetMinSpeed().SetValue(drive.minSpeed);
        property.GetSteerTorque().SetValue(drive.steerTorque);
        property.GetMaxAngularVelocity().SetValue(drive.maxAngularVelocity);
    }

    /// <summary>A copy of the drive's parameters, with the values that the player has switched on.</summary>
    public static TankControllerParameter GetTrackParameter(DIYUserDefined.Rule rule, TankControllerParameter tankControllerParameter)
    {
        if (!rule.GetCustomProperties(out DIYUserCustomizeBaseProperty? properties))
            return tankControllerParameter.Clone();

        TankControllerParameter drive = CopyWithEngine(tankControllerParameter);
        if (properties is not ITrackHullProperty values)
        {
            GameLog.Error(LogModule.DIY, "Failed to get the track property");
            return drive;
        }

        Apply(values.GetEngineTorque(), ref drive.engineTorque);
        Apply(values.GetReversingEngineTorque(), ref drive.reversingEngineTorque);
        Apply(values.GetBrakeTorque(), ref drive.brakeTorque);
        Apply(values.GetMaxSpeed(), ref drive.maxSpeed);
        Apply(values.GetMinSpeed(), ref drive.minSpeed);
        Apply(values.GetSteerTorque(), ref drive.steerTorque);
        Apply(values.GetMaxAngularVelocity(), ref drive.maxAngularVelocity);
        if (values.TryGetMass(out int mass))
            drive.Mass = mass;
        return drive;
    }

    /// <summary>A copy that shares its engine with no other vehicle.</summary>
    private static TankControllerParameter CopyWithEngine(TankControllerParameter tankControllerParameter)
    {
        TankControllerParameter drive = tankControllerParameter.Clone();
        drive.sharedEngineData?.ApplyTankParam(drive);
        drive.sharedEngineData = null;
        return drive;
    }

    /// <summary>Applies the player's value if it is switched on. Negative values become 0, since a drive cannot use them.</summary>
    private static void Apply(FloatToggleableProperty property, ref float value)
    {
        if (property.isEnabled)
            value = MathF.Max(property.GetValue(), 0);
    }
}
