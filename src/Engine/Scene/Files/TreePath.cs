using System.Globalization;

namespace Vantrel.Engine;

/// <summary>
/// Path to a part of a tree, from the root down: <c>Canvas/Error:Text</c>. Of several parts with the same name, the path means the first;
/// <c>Wheel[2]</c> is the third.
/// </summary>
internal static class TreePath
{
    /// <summary>Finds an object, its transform or a component of it, whichever is a <paramref name="kind"/>.</summary>
    public static object Find(SceneObject root, string path, Type kind)
    {
        int colon = path.LastIndexOf(':');
        SceneObject node = FindNode(root, colon < 0 ? path : path[..colon]);
        if (colon >= 0)
            return FindComponent(node, path[(colon + 1)..], kind);
        if (kind.IsAssignableFrom(typeof(SceneObject)))
            return node;
        if (kind == typeof(Transform))
            return node.Transform;
        return node.Components.FirstOrDefault(kind.IsInstanceOfType) ??
            throw new BadDataException($"'{Of(node)}' has no {kind.Name}");
    }

    /// <summary>Path of a node from the top of its tree, with the top's own name.</summary>
    public static string Of(SceneObject node) =>
        node.Transform.Parent is { } parent ? $"{Of(parent.Object)}/{Step(node.Name, Number(node))}" : node.Name;

    private static SceneObject FindNode(SceneObject root, string path)
    {
        SceneObject at = root;
        if (path.Length == 0)
            return at;

        foreach (string step in path.Split('/'))
        {
            (string name, int number) = Split(step);
            at = at.Transform.Children.Where(child => child.Object.Name == name).ElementAtOrDefault(number)?.Object ??
                throw new BadDataException($"'{path}' leads nowhere: '{Of(at)}' has no child '{step}'");
        }

        return at;
    }

    private static SceneComponent FindComponent(SceneObject node, string step, Type kind)
    {
        (string name, int number) = Split(step);
        if (!TypeNames.TryFind(name, typeof(SceneComponent), out Type? type))
            throw new BadDataException($"there is no component '{name}'");

        SceneComponent component = node.Components.Where(type.IsInstanceOfType).ElementAtOrDefault(number) ??
            throw new BadDataException($"'{Of(node)}' has no {step}");
        return kind.IsInstanceOfType(component) ? component : throw new BadDataException($"{name} is no {kind.Name}");
    }

    private static (string Name, int Number) Split(string step)
    {
        int bracket = step.LastIndexOf('[');
        return bracket > 0 && step.EndsWith(']') && int.TryParse(step.AsSpan(bracket + 1, step.Length - bracket - 2), NumberStyles.None, null, out int number)
            ? (step[..bracket], number)
            : (step, 0);
    }

    private static string Step(string name, int number) => number > 0 ? $"{name}[{number}]" : name;

    private static int Number(SceneObject node) =>
        node.Transform.Parent!.Children.TakeWhile(child => child.Object != node).Count(child => child.Object.Name == node.Name);
}
