namespace Vantrel.Engine;

/// <summary>Functions of input devices that only the system provides.</summary>
public interface IInputHardware
{
    /// <summary>The symbol that the player's layout has on a key, as in <see cref="InputEvent.Symbol"/>.</summary>
    int SymbolOf(Key key);

    /// <summary>The label of a gamepad's button, or null if it is unknown.</summary>
    string? LabelOf(int gamepad, GamepadButton button);

    /// <summary>Runs the two motors, 0 to 1, for some seconds or until the next call.</summary>
    void Rumble(int gamepad, float low, float high, float seconds);

    /// <summary>Acceleration against gravity, in metres per second squared along the screen's axes. Null without a reading.</summary>
    Vector3? ReadAcceleration();
}
