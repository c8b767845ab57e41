namespace Vantrel.Core;

/// <summary>A vehicle controller that is defined by a script.</summary>
public interface ILuaVehicleController : IVehicleController;

public struct LuaVehicleControllerConfig
{
    /// <summary>The script's table. A behaviour of the same unit runs it.</summary>
    public LuaTable? script;
}

/// <summary>
/// Vehicle controller for scripts. The script's table gets the input, output and state of the vehicle as fields, and the coefficients of
/// engine, transmission and tracks. The script moves the body in OnFixedUpdated.
/// </summary>
public sealed class LuaVehicleController : BaseVehicleController<LuaVehicleControllerConfig>, ILuaVehicleController
{
    private bool _isSpacePressed, _isNitrogenPressed;

    private LuaTable Script => Config.script!;

    public override void Initialize()
    {
        Script.Set<IVehicleController>("controller", this);
        Script.Set(nameof(vehicleInput), vehicleInput);
        Script.Set(nameof(vehicleOutput), vehicleOutput);
        Script.Set(nameof(vehicleState), vehicleState);
        Script.Set(nameof(EnginePowerBuffedCoff), EnginePowerBuffedCoff);
        Script.Set(nameof(TransmissionPowerBuffedCoff), TransmissionPowerBuffedCoff);
        Script.Set(nameof(TrackDamagedBuffedCoff), TrackDamagedBuffedCoff);
        hasBrake = Script.Get<object>(nameof(hasBrake)) is true;
        hasNitrogen = Script.Get<object>(nameof(hasNitrogen)) is true;
        Script.Call(nameof(Initialize));
    }

    public override void Stop() => Script.Call(nameof(Stop));

    /// <summary>The script is only told about changes.</summary>
    public override void OnSpacePressChanged(bool isPressed)
    {
        if (_isSpacePressed == isPressed)
            return;
        _isSpacePressed = isPressed;
        Script.Call(nameof(OnSpacePressChanged), isPressed);
    }

    /// <inheritdoc cref="OnSpacePressChanged"/>
    public override void OnNitrogenChanged(bool isPressed)
    {
        if (_isNitrogenPressed == isPressed)
            return;
        _isNitrogenPressed = isPressed;
        Script.Call(nameof(OnNitrogenChanged), isPressed);
    }

    public override void OnRecycled()
    {
        base.OnRecycled();
        _isSpacePressed = _isNitrogenPressed = false;
    }
}
