namespace Vantrel.Core;

/// <summary>Converts the player's input to that of one drive. An amphibious vehicle has one wrapper for each of its drives.</summary>
public abstract class BaseVehicleInputWrapper(IVehicleController controller)
{
    /// <summary>Steps of the cruise control in either direction.</summary>
    private const int MaxGears = 3;

    public IVehicleController controller { get; } = controller;

    /// <summary>Step of the cruise control, which keeps the vehicle driving without a key held down. 0 is off.</summary>
    public int gearState { get; protected set; }
    public bool isLocalPlayer { get; set; } = true;

    /// <summary>Reads the player's keys.</summary>
    public abstract void HandleUserInputs();

    /// <summary>Reads the touch controls. Called instead of <see cref="HandleUserInputs"/> while the player drives by touch.</summary>
    public abstract void HandleTouchInputs(float steer, float throttle);

    public void EndCruise() => gearState = 0;

    /// <summary>Releases all controls. A cruise control that is set continues with the next input.</summary>
    public void ReleaseControls()
    {
        controller.vehicleInput?.Reset();
        controller.OnSpacePressChanged(isPressed: false);
        controller.OnNitrogenChanged(isPressed: false);
    }

    public void AddRPM() => gearState = Math.Min(gearState + 1, MaxGears);
    public void DownRPM() => gearState = Math.Max(gearState - 1, -MaxGears);

    public virtual void Initialize() => controller.Initialize();

    /// <summary>Resets the input and stops the drive. Called when another drive takes over.</summary>
    public virtual void ResetInput()
    {
        controller.vehicleInput!.Reset();
        controller.Stop();
    }
}

/// <summary>Input for everything that drives on the ground or swims.</summary>
public sealed class GroundVehicleInputWrapper(IVehicleController controller) : BaseVehicleInputWrapper(controller)
{
    private const float ThrottlePerGear = 0.33f;

    /// <summary>Tangent of 20 degrees: below this slope the stick only steers, as with the touch controls.</summary>
    private const float PivotSlopeThreshold = 0.364f;

    public override void HandleUserInputs()
    {
        GameControl.GroundActions keys = InputActionManager.Instance.gameControl.Ground;
        if (keys.Gear.WasPerformedThisFrame)
        {
            if (keys.Gear.PressValue > 0)
                AddRPM();
            else
                DownRPM();
        }

        Move(keys.Move.Vector);
        if (!isLocalPlayer)
            return;

        controller.OnSpacePressChanged(keys.HandBrake.IsPressed);
        controller.OnNitrogenChanged(keys.Nitrogen.IsPressed);
    }

    public override void HandleTouchInputs(float steer, float throttle)
    {
        controller.vehicleInput!.accelG = gearState != 0 ? gearState * ThrottlePerGear : throttle;
        controller.vehicleInput.steerG = steer;
    }

    /// <param name="move">X steers to the right, Y is the throttle.</param>
    private void Move(Vector2 move)
    {
        // Ignore a small throttle while steering: a stick that is pushed to the side is never quite level.
        float throttle = MathF.Abs(move.Y) < PivotSlopeThreshold * MathF.Abs(move.X) ? 0 : move.Y;

        // Using the throttle ends the cruise control.
        if (throttle != 0)
            gearState = 0;

        VehicleInput input = controller.vehicleInput!;
        input.accelG = gearState != 0 ? gearState * ThrottlePerGear : throttle;
        input.steerG = move.X;
    }
}
