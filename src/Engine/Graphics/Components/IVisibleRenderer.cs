namespace Vantrel.Engine;

/// <summary>A component that knows whether a camera shows it.</summary>
public interface IVisibleRenderer
{
    /// <summary>Whether a camera drew the component in the last frame.</summary>
    bool IsVisible { get; }
}
