namespace Vantrel.Core;

/// <summary>What a bot does with its controls, each from -1 to 1: negative throttle drives backwards, positive steering turns right.</summary>
public readonly record struct DrivingCommand(float throttle, float steer)
{
    public static DrivingCommand Stop => default;
}
