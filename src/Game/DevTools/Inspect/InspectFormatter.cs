/*
 * Turns a value into text for the inspect routes at two levels of detail. FormatResult shows the
 * value at the end of a path, listing components for an entity or members for another object. Each
 * member goes through Read to FormatValue, which gives one short entry and never descends into
 * members, so cyclic references cannot cause endless output.
 */
using System.Collections;
using System.Reflection;
using System.Text;

namespace Vantrel.Core.DebugServer;

/// <summary>Formats objects of the running game as text, without nesting.</summary>
public static class InspectFormatter
{
    private const int MaxElements = 50;
    private const string HiddenText = "<hidden>";

    public static string FormatResult(object? value, Type type) => value switch
    {
        null => "null",
        GameEntity entity => FormatEntity(entity),
        _ when ObjectReflector.IsSimpleType(type) => $"({type.Name}) {value}",
        _ => FormatObject(value, type)
    };

    /// <summary>
    /// The number in brackets is the component index that a path such as entity/7/0 expects.
    /// </summary>
    public static string FormatEntity(GameEntity entity)
    {
        var text = new StringBuilder();
        text.AppendLine($"=== Entity#{entity.Id} [{entity.State}] root={entity.Root?.Object.Name ?? "(no root)"} ===");
        foreach ((int i, GameComponent component) in entity.Components.Index())
        {
            string debugName = string.IsNullOrEmpty(component.DebugName) ? "" : $" ({component.DebugName})";
            string parent = component.Parent is null ? "" : $"  Parent={component.Parent.GetType().Name}";
            text.AppendLine($"  [{i}] {component.GetType().Name}{debugName}  Enabled={component.Enabled}{parent}");
        }

        return text.ToString();
    }

    public static string FormatObject(object value, Type type)
    {
        var text = new StringBuilder();
        text.AppendLine($"--- {type.Name} ---");
        foreach (ObjectMember field in ObjectReflector.Fields(type))
        {
            // Auto-properties store their value in a field whose name contains BackingField.
            // Public ones appear among the properties below, so listing the field would show them
            // twice.
            if (field.DeclaringType == typeof(GameComponent) || field.Name.Contains("BackingField"))
                continue;

            string declaring = field.DeclaringType == type ? "" : $"[{field.DeclaringType.Name}] ";
            text.AppendLine($"  {declaring}{FormatFieldAccess((FieldInfo)field.Info)}{field.Name}: {Read(field, value)}");
        }

        // Reading a property runs its getter, so this listing executes game code.
        foreach (ObjectMember property in ObjectReflector.PublicProperties(type))
        {
            if (property.DeclaringType != typeof(GameComponent))
                text.AppendLine($"  {property.Name} {{get}}: {Read(property, value)}");
        }

        return text.ToString();
    }

    /// <summary>Formats a value without its members.</summary>
    public static string FormatValue(object? value, Type declaredType)
    {
        if (value is null)
            return "null";

        Type type = value.GetType();
        // Checking the runtime type as well lets an int held in an object member print as (Int32)
        // 5.
        if (ObjectReflector.IsSimpleType(declaredType) || ObjectReflector.IsSimpleType(type))
            return $"({type.Name}) {value}";
        // Elements are listed for 1 to 50 entries; 51 give only Count=51, which keeps a large
        // collection from flooding the reply.
        if (ObjectReflector.CountOf(value) is { } count)
            return $"({type.Name}) Count={count}" + (count is > 0 and <= MaxElements ? $" [{string.Join(", ", ((IEnumerable)value).Cast<object?>().Select(static e => e ?? "null"))}]" : "");
        return value is EngineObject thing ? $"({type.Name}) \"{thing.Name}\"" : $"({type.Name}) -> drill deeper";
    }

    public static string FormatFieldAccess(FieldInfo field) => field.IsPrivate ? "[private] " : field.IsFamily ? "[protected] " : "";

    /// <summary>
    /// Hidden members are settled before the read, so their getters do not run. An exception
    /// becomes the text of this one member, and the rest of the object is still listed.
    /// </summary>
    private static string Read(ObjectMember member, object owner)
    {
        if (member.IsHiddenIn(owner))
            return HiddenText;

        try
        {
            return FormatValue(member.Read(owner), member.Type);
        }
        catch (Exception e)
        {
            return $"<error: {e.Message}>";
        }
    }
}
