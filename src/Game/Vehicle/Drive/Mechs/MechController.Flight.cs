namespace Vantrel.Core;

// The jump jets. A mech does not fly freely: it hovers at some height above the ground below it.
public sealed partial class MechController
{
    /// <summary>Height above the ground, in metres, from which the mech counts as flying.</summary>
    private const float TakeOffHeight = 0.5f;

    /// <summary>Start of the ray to the ground above the mech, and the length of the ray, in metres.</summary>
    private const float ProbeHeight = 50, ProbeLength = 200;
    private const float Bobbing = 0.2f, BobbingRate = 2;

    /// <summary>Smoothing rate of the height (1/s).</summary>
    private const float ClimbRate = 2;

    private static readonly AnimatorProperty JetLandTrigger = AnimatorProperty.Id("JetLand");

    /// <summary>Horizontal velocity.</summary>
    private Vector3 _drift;
    private float _height;
    private bool _isHoldBurst;
    private float _lastToggleStateTime;

    /// <summary>Seconds of thrust that are left. They recharge on the ground.</summary>
    public float fuelCharge { get; private set; }
    public bool isFlying { get; private set; }

    private bool IsThrusting => _isHoldBurst && IsSteered;

    /// <summary>The hand brake fires the jets.</summary>
    public override void OnSpacePressChanged(bool isPressed) => UpdateFlyState(isPressed);

    public void UpdateFlyState(bool state) => _isHoldBurst = state;

    public void ToggleFireBurst(bool state)
    {
        foreach (MechFireBurst jet in Parts.mechFireBursts)
            jet.ToggleBurst(state);
    }

    private void ResetFlight()
    {
        _drift = Vector3.Zero;
        _height = _lastToggleStateTime = fuelCharge = 0;
        _isHoldBurst = isFlying = false;
    }

    private void UpdateFlight(float dt)
    {
        MechParameter jets = mechParameter;
        if (GameTime.Now - _lastToggleStateTime > jets.modeToggleDuration)
        {
            _height += (IsThrusting && fuelCharge > 0 ? jets.flyUpwardVelocity : -jets.flyDownwardVelocity) * dt;
            _height = MathF.Min(MathF.Max(_height, 0), jets.maxFlyHeight);
            if (IsThrusting)
                fuelCharge -= dt;
            if (_height > TakeOffHeight != isFlying)
                ToggleFlight();
        }

        if (isFlying)
            Hover(dt);
        else if (Character.IsGrounded)
            fuelCharge += jets.fuelTime / MathF.Max(jets.chargeCDTime, 1e-3f) * dt;
        fuelCharge = MathF.Min(MathF.Max(fuelCharge, 0), jets.fuelTime);
    }

    /// <summary>Shows whether a recorded or remote mech flies. Its height above the ground decides this.</summary>
    private void ShowFlight()
    {
        if (!mechParameter.isFlyable)
            return;

        Vector3 waist = Rig.Position + Vector3.UnitY;
        bool isHigh = !Physics.Raycast(waist, -Vector3.UnitY, out RayHit _, 1 + TakeOffHeight, SceneLayers.EnvironmentMasks);
        if (isHigh != isFlying && GameTime.Now - _lastToggleStateTime > mechParameter.modeToggleDuration)
            ToggleFlight();
        foreach (MechFireBurst jet in Parts.mechFireBursts)
            jet.isBurstThrust = isFlying;
    }

    private void ToggleFlight()
    {
        isFlying = !isFlying;
        _drift = Vector3.Zero;
        _lastToggleStateTime = GameTime.Now;
        ToggleFireBurst(isFlying);

        // An empty move lets the character controller find the ground again: it took no part in the flight.
        Character.Move(Vector3.Zero);
        if (!mechParameter.hasFlyAnimation)
            return;

        if (isFlying)
            Animator.CrossFade("JetStart", seconds: 0.15f);
        else
            Animator.SetTrigger(JetLandTrigger);
    }

    private void Hover(float dt)
    {
        foreach (MechFireBurst jet in Parts.mechFireBursts)
            jet.isBurstThrust = IsThrusting;

        // The flying speed is twice the value of the parameter.
        Vector3 wanted = Rig.Forward with { Y = 0 } * _input.Y;
        wanted = wanted.Length() < 1e-5f ? Vector3.Zero : Vector3.Normalize(wanted) * (2 * mechParameter.flyVelocity * SpeedShare);
        _drift = Vector3.Lerp(_drift, wanted, Math.Clamp(mechParameter.flyDrag * dt, 0, 1));

        // Mechs fly over houses, but not over the edge of the map.
        Vector3 at = Rig.Position;
        if (_drift != Vector3.Zero && Physics.Linecast(at, at + _drift * dt + Vector3.Normalize(_drift) * Character.Radius, 1 << SceneLayers.AirWallLayer))
            _drift = Vector3.Zero;

        if (Physics.Raycast(at + _drift * dt + Vector3.UnitY * ProbeHeight, -Vector3.UnitY, out RayHit ground, ProbeLength, SceneLayers.EnvironmentMasks))
        {
            float height = ground.Point.Y + _height + Bobbing * MathF.Sin(BobbingRate * GameTime.Now);
            Rig.Position = ground.Point with { Y = float.Lerp(at.Y, height, MathF.Min(1, ClimbRate * dt)) };
        }

        Rig.Rotation = Quaternion.Normalize(Rig.Rotation * Turn.Euler(0, _input.X * mechParameter.flyAngularVelocity * dt, 0));
    }
}
