namespace Vantrel.Engine;

/// <summary>A component that knows whether a camera shows it.</summary>
public interface IVisibleRenderer
{
    /// <summary>True if a camera drew it in the last frame.</summary>
    bool IsVisible { get; }
}
