namespace Vantrel.Core;

/// <summary>What a bot does with its controls, each from -1 to 1: negative throttle is backwards, positive steering is to the right.</summary>
public readonly record struct DrivingCommand(float throttle, float steer)
{
    public static DrivingCommand Stop => default;
}
