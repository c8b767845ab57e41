namespace Vantrel.Core;

/// <summary>A part of a vehicle that has something to show only while the outside of the vehicle is shown.</summary>
public interface IExteriorVisibilityConsumer
{
    PropValue<bool> isVisible { get; }
}
