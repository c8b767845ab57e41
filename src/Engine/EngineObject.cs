namespace Vantrel.Engine;

/// <summary>
/// An object of the engine, such as a scene object, component, mesh, material or texture. It can be destroyed while a script still holds
/// it.
/// </summary>
[LuaApi]
public abstract class EngineObject
{
    private static int _lastId;

    /// <summary>Never 0, never used twice in one process, and growing: of two things made on one thread the later has the larger id.</summary>
    public int Id { get; } = Interlocked.Increment(ref _lastId);

    public virtual string Name { get; set; } = "";

    /// <summary>True once the object was destroyed. Check this before using an object from an earlier frame.</summary>
    public bool IsGone { get; private protected set; }

    public override string ToString() => Name.Length > 0 ? $"{Name} ({GetType().Name})" : GetType().Name;
}

public static class EngineObjects
{
    /// <summary>True for a thing that exists and has not been destroyed; false for null.</summary>
    public static bool Exists([System.Diagnostics.CodeAnalysis.NotNullWhen(true)] this EngineObject? thing) => thing is { IsGone: false };
}
