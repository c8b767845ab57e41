namespace Vantrel.Core.Data;

/// <summary>Brings the values of a hull or a chassis and the drive of its vehicle together.</summary>
public static class DIYTrackUtil
{
    /// <summary>Makes an untouched record show what the part does anyway.</summary>
    public static void SetDefaultProperty(ITrackHullProperty property, TankControllerParameter tankControllerParameter)
    {
        property.GetEngineTorque().SetValue(tankControllerParameter.engineTorque);
        property.GetReversingEngineTorque().SetValue(tankControllerParameter.reversingEngineTorque);
        property.GetBrakeTorque().SetValue(tankControllerParameter.brakeTorque);
        property.GetMaxSpeed().SetValue(tankControllerParameter.maxSpeed);
        property.GetMinSpeed().SetValue(tankControllerParameter.minSpeed);
        property.GetSteerTorque().SetValue(tankControllerParameter.steerTorque);
        property.GetMaxAngularVelocity().SetValue(tankControllerParameter.maxAngularVelocity);
    }

    /// <summary>A copy with what the player has switched on.</summary>
    public static TankControllerParameter GetTrackParameter(DIYUserDefined.Rule rule, TankControllerParameter tankControllerParameter)
    {
        TankControllerParameter drive = tankControllerParameter.Clone();
        if (!rule.GetCustomProperties(out DIYUserCustomizeBaseProperty? properties))
            return drive;

        if (properties is not ITrackHullProperty values)
        {
            GameLog.Error(LogModule.DIY, "Failed to get the track property");
            return drive;
        }

        if (drive.sharedEngineData is { } engine)
        {
            engine.ApplyTankParam(drive);
            drive.sharedEngineData = null;
        }

        Apply(values.GetEngineTorque(), ref drive.engineTorque);
        Apply(values.GetReversingEngineTorque(), ref drive.reversingEngineTorque);
        Apply(values.GetBrakeTorque(), ref drive.brakeTorque);
        if (Apply(values.GetMaxSpeed(), ref drive.maxSpeed))
            drive.engineTorqueCurve = TorqueUpTo(drive.maxSpeed);
        Apply(values.GetMinSpeed(), ref drive.minSpeed);
        Apply(values.GetSteerTorque(), ref drive.steerTorque);
        Apply(values.GetMaxAngularVelocity(), ref drive.maxAngularVelocity);
        if (values.TryGetMass(out int mass))
            drive.Mass = mass;
        return drive;
    }

    private static bool Apply(FloatToggleableProperty property, ref float value)
    {
        if (property.isEnabled)
            value = property.GetValue();
        return property.isEnabled;
    }

    /// <summary>Twice the torque to move off, none at the top speed. Of two points for one speed the first stays.</summary>
    private static AnimationCurve TorqueUpTo(float maxSpeed) => new(
        new CurveKey[] { new(0, 2), new(5, 2), new(10, 1), new(0.4f * maxSpeed, 1), new(0.8f * maxSpeed, 0.8f), new(maxSpeed, 0) }
            .DistinctBy(static key => key.Time).OrderBy(static key => key.Time));
}
