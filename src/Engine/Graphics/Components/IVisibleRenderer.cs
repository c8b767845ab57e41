namespace Vantrel.Engine;

/// <summary>A component that knows whether anybody looks at what it shows.</summary>
public interface IVisibleRenderer
{
    /// <summary>True if a camera saw it in the last picture.</summary>
    bool IsVisible { get; }
}
