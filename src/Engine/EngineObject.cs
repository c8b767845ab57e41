namespace Vantrel.Engine;

/// <summary>What the engine hands out and may take away again: scene objects, components, meshes, materials, textures.</summary>
[LuaApi]
public abstract class EngineObject
{
    private static int _lastId;

    /// <summary>Never 0, never used twice in one process, and growing: of two things made on one thread the later has the larger id.</summary>
    public int Id { get; } = Interlocked.Increment(ref _lastId);

    public virtual string Name { get; set; } = "";

    /// <summary>True once it was destroyed. Ask before using anything kept from an earlier frame.</summary>
    public bool IsGone { get; private protected set; }

    public override string ToString() => Name.Length > 0 ? $"{Name} ({GetType().Name})" : GetType().Name;
}

public static class EngineObjects
{
    /// <summary>True for a thing that exists and has not been destroyed; false for null.</summary>
    public static bool Exists([System.Diagnostics.CodeAnalysis.NotNullWhen(true)] this EngineObject? thing) => thing is { IsGone: false };
}
