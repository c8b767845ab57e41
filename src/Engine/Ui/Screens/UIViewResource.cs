using System.Reflection;
using Avalonia.Controls;
using Avalonia.LogicalTree;

namespace Vantrel.Engine;

/// <summary>
/// Binds the elements of a canvas screen to fields. A subclass has one public field per element, with its path:
/// <c>[At("Image/#btn_Accept")] public Button accept;</c>
/// </summary>
public abstract class UIViewResource
{
    private static readonly Dictionary<Type, (FieldInfo Field, string Path)[]> PlacesOf = [];

    public UiCanvas? mainCanvas;

    /// <summary>Fills the fields. Every path must lead to an element of the field's type; missing ones are logged.</summary>
    public virtual void BindView(Control root)
    {
        foreach ((FieldInfo field, string path) in Places(GetType()))
        {
            Control? element = Find(root, path);
            if (field.FieldType.IsInstanceOfType(element))
                field.SetValue(this, element);
            else
                EngineLog.Error($"{GetType().Name}.{field.Name} needs a {field.FieldType.Name} at '{path}', where the markup has {element?.GetType().Name ?? "nothing"}.");
        }
    }

    /// <summary>Finds the element at a path of names below <paramref name="root"/>, also inside the prototype of a template.</summary>
    public static Control? Find(Control root, string path)
    {
        Control? at = root;
        foreach (string name in path.Split('/'))
        {
            at = at is TemplateSlot slot ? Below(slot.Prototype, name) : Below(at, name);
            if (at is null)
                return null;
        }

        return at;
    }

    /// <summary>The first descendant of this name. Other elements with a name are steps of a path, and hide what is below them.</summary>
    private static Control? Below(ILogical parent, string name)
    {
        foreach (ILogical child in parent.LogicalChildren)
        {
            if (child is Control control && control.Name == name)
                return control;
            if (child is not Control { Name.Length: > 0 } && Below(child, name) is { } found)
                return found;
        }

        return null;
    }

    private static (FieldInfo, string)[] Places(Type type)
    {
        if (!PlacesOf.TryGetValue(type, out (FieldInfo, string)[]? places))
        {
            places = [.. type.GetFields(BindingFlags.Public | BindingFlags.Instance)
                .Select(f => (f, f.GetCustomAttribute<AtAttribute>()?.Path!))
                .Where(p => p.Item2 is not null)];
            PlacesOf[type] = places;
        }

        return places;
    }
}
