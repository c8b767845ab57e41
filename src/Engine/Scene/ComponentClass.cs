using System.Reflection;

namespace Vantrel.Engine;

/// <summary>What the host knows of a component class: the per-frame hooks that it overrides, its order, and its stored fields.</summary>
internal sealed record ComponentClass(bool Step, bool Frame, bool Late, int Order, StoredFields Fields)
{
    public static ComponentClass Of(Type type) => new(
        Overrides(type, "OnPhysicsStep"),
        Overrides(type, "OnFrame"),
        Overrides(type, "OnLateFrame"),
        type.GetCustomAttribute<FrameOrderAttribute>()?.Order ?? 0,
        StoredFields.Of(type));

    private static bool Overrides(Type type, string hook) =>
        type.GetMethod(hook, BindingFlags.Instance | BindingFlags.NonPublic, [typeof(float)])!.DeclaringType != typeof(SceneComponent);
}
