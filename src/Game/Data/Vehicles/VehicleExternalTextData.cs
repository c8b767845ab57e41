namespace Vantrel.Core;

/// <summary>The figures of a vehicle that can be kept outside its record.</summary>
public sealed class VehicleExternalTextData
{
    public string guid = "Template";
    public SeralizeablePTC trackParams = new();
    public TurretParameter turretParams = new();
}

/// <summary>What of a <see cref="TankControllerParameter"/> is plain numbers. (Files know this spelling.)</summary>
public sealed class SeralizeablePTC
{
    public int Mass;
    public float engineTorque = 3500;
    public float reversingEngineTorque = 3500;
    public float brakeTorque = 5000;
    public float maxSpeed = 60;

    /// <summary>The highest speed backwards.</summary>
    public float minSpeed = 15;
    public float steerTorque = 5;
    public float maxAngularVelocity = 35;
    public TransmissionFlowType transmissionFlowType;
}
