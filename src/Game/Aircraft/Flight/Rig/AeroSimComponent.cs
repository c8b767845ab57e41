namespace Vantrel.Core;

/// <summary>Flies any rigid body on wing sections, even if it is no aircraft of the game: for models with a flight control of their own.</summary>
public sealed class AeroSimComponent : SceneComponent
{
    /// <summary>In percent.</summary>
    public float throttle;

    /// <summary>From -1 to 1.</summary>
    public float yaw, roll, pitch;
    public RigidBody? rigid;

    /// <summary>In this order: flaps (which get no input), ailerons, elevators and rudders.</summary>
    public AeroWingControlComponent[] wingCenters = [], wingOuters = [], wingHStabilizers = [], wingVStabilizers = [];

    /// <summary>Panels without a control.</summary>
    public AeroWingComponent[] bodies = [];
    public AeroCenterOfGravityComponent? com;
    public AeroBaseEngineComponent[] engines = [];

    /// <summary>All panels whose forces act on the body. If empty, the list is filled from the fields above.</summary>
    [Stored] public List<AeroWingComponent> WingComponents { get; set; } = [];

    protected override void OnFirstFrame()
    {
        if (rigid is not null)
            com?.Apply(rigid);
        if (WingComponents.Count > 0)
            return;

        AeroWingControlComponent[] controls = [.. wingCenters, .. wingOuters, .. wingHStabilizers, .. wingVStabilizers];
        WingComponents = [.. controls.Select(static control => control.Object.Get<AeroWingComponent>()).OfType<AeroWingComponent>(), .. bodies];
    }

    protected override void OnPhysicsStep(float step)
    {
        if (rigid is null)
            return;

        Steer(wingHStabilizers, pitch);
        Steer(wingVStabilizers, yaw);
        Steer(wingOuters, roll);
        foreach (AeroWingComponent wing in WingComponents)
            wing.CalculateWingForce(rigid);
        foreach (AeroBaseEngineComponent engine in engines)
        {
            engine.throttleRatio = throttle / 100;
            rigid.AddForceAtPosition(engine.Transform.Forward * engine.GetEnginePower(rigid.Velocity), engine.Transform.Position);
        }
    }

    private static void Steer(AeroWingControlComponent[] controls, float input)
    {
        foreach (AeroWingControlComponent control in controls)
            control.input = input;
    }
}
