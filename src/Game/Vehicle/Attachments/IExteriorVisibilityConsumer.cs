namespace Vantrel.Core;

/// <summary>A part of a vehicle that is told whether the vehicle's exterior is visible.</summary>
public interface IExteriorVisibilityConsumer
{
    PropValue<bool> isVisible { get; }
}
