namespace Vantrel.Engine;

/// <summary>What only the system knows about input devices, and what it can make them do.</summary>
public interface IInputHardware
{
    /// <summary>What the player's layout prints on a key, as in <see cref="InputEvent.Symbol"/>.</summary>
    int SymbolOf(Key key);

    /// <summary>What is printed on a gamepad's button, or null if it is unknown.</summary>
    string? LabelOf(int gamepad, GamepadButton button);

    /// <summary>Runs the two motors, 0 to 1, for some seconds or until the next call.</summary>
    void Rumble(int gamepad, float low, float high, float seconds);

    /// <summary>What holds the machine itself against gravity, in metres per second squared along the screen's axes. Null without a sensor.</summary>
    Vector3? ReadAcceleration();
}
