namespace Vantrel.Core;

public sealed class AeroWingControlData
{
    /// <summary>Deflection in degrees at the inputs -1 and 1, and its maximum change in a second.</summary>
    public float depressAngle = 15;
    public float elevateAngle = 15;
    public float angularVelocity = 35;

    /// <summary>As fractions of the chord.</summary>
    public float rootHingeDistanceFromTrailingEdge = 0.25f;
    public float tipHingeDistanceFromTrailingEdge = 0.25f;

    /// <summary>For each strip of the panel, from the root on: whether the control surface bends it.</summary>
    public bool[] affectedSections = [];
}

/// <summary>
/// A control surface, which bends the trailing edge of the panel beside it. A positive
/// angle raises the trailing edge of a right panel, and lowers that of a mirrored one.
/// That suits ailerons; of two elevators or flaps, one needs its input inverted.
/// </summary>
public sealed class AeroWingControlComponent : SceneComponent
{
    /// <summary>From -1 to 1.</summary>
    public float input;
    public bool isInvert;

    [Stored] private AeroWingControlData _wingControl = new();
    private bool _isDrivenExternal;

    public AeroWingControlData Data => _wingControl;

    /// <summary>In degrees.</summary>
    public float CurrentAngle { get; private set; }

    public void SetData(AeroWingControlData data) => _wingControl = data;

    /// <summary>Sets the angle directly. From then on, <see cref="input"/> is ignored.</summary>
    public void SetDeflectionAngle(float angleDeg) => (CurrentAngle, _isDrivenExternal) = (angleDeg, true);

    /// <summary>Rotates the trailing corners of a strip about the hinge.</summary>
    public void ModifyWingGeometry(int sectionIndex, Vector3 rootLeading, Vector3 tipLeading, ref Vector3 tipTrailing, ref Vector3 rootTrailing)
    {
        if (sectionIndex >= Data.affectedSections.Length || !Data.affectedSections[sectionIndex])
            return;

        Vector3 rootHinge = Vector3.Lerp(rootTrailing, rootLeading, Data.rootHingeDistanceFromTrailingEdge);
        Vector3 tipHinge = Vector3.Lerp(tipTrailing, tipLeading, Data.tipHingeDistanceFromTrailingEdge);
        Quaternion turn = Turn.About(tipHinge - rootHinge, CurrentAngle);
        rootTrailing = rootHinge + Vector3.Transform(rootTrailing - rootHinge, turn);
        tipTrailing = tipHinge + Vector3.Transform(tipTrailing - tipHinge, turn);
    }

    protected override void OnFrame(float dt)
    {
        if (_isDrivenExternal)
            return;

        float wanted = isInvert ? -input : input;
        CurrentAngle = Turn.Towards(CurrentAngle, wanted * (wanted > 0 ? Data.elevateAngle : Data.depressAngle), Data.angularVelocity * dt);
    }
}
