namespace Vantrel.Engine;

/// <summary>One step on the way to a camera's picture.</summary>
public abstract class RenderPass
{
    /// <summary>Its place among the others; see <see cref="PassOrder"/>. Equal ones run as they were enqueued.</summary>
    public abstract int Order { get; }
    public virtual string Name => GetType().Name;

    /// <summary>Writes its drawing orders. What a pass left behind when it failed is not carried out.</summary>
    public abstract void Record(CommandList commands, CameraContext camera);
}

/// <summary>When the stages of a picture come. Features choose a number between them.</summary>
public static class PassOrder
{
    public const int Shadows = 50;
    public const int BeforeScene = 150;
    public const int Opaque = 250;
    public const int Sky = 350;
    public const int Transparent = 450;
    public const int BeforePost = 550;
    public const int Post = 600;
    public const int AfterPost = 650;
}

/// <summary>The passes of one camera in the order in which they run.</summary>
public sealed class PassQueue
{
    private readonly List<RenderPass> _passes = [];

    internal IReadOnlyList<RenderPass> Passes => _passes;

    public void Add(RenderPass pass)
    {
        int at = _passes.Count;
        while (at > 0 && _passes[at - 1].Order > pass.Order)
            at--;
        _passes.Insert(at, pass);
    }

    internal void Clear() => _passes.Clear();
}
