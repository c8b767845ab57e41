namespace Vantrel.Core;

/// <summary>A part of a vehicle that is visible only while the vehicle's exterior is.</summary>
public interface IExteriorVisibilityConsumer
{
    PropValue<bool> isVisible { get; }
}
