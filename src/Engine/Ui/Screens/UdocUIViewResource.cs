using System.Reflection;
using Avalonia.Controls;

namespace Vantrel.Engine;

/// <summary>
/// Binds the elements of a document to fields by name. A subclass has one public field per element: <c>DeployButton</c> is
/// the element "gen_DeployButton", if its type fits.
/// </summary>
public abstract class UdocUIViewResource
{
    private const string NamePrefix = "gen_";

    private static readonly Dictionary<Type, FieldInfo[]> FieldsOf = [];

    /// <summary>The root element of the document.</summary>
    public Control root = null!;

    /// <summary>Fills each field with the first element that fits. Fields without one stay null.</summary>
    public virtual void BindView(Control rootElement)
    {
        root = rootElement;
        var elements = new List<Control>();
        foreach (Control element in Elements.SelfAndDescendants(rootElement))
        {
            if (element.Name?.StartsWith(NamePrefix, StringComparison.Ordinal) == true)
                elements.Add(element);
        }

        foreach (FieldInfo field in Fields(GetType()))
        {
            foreach (Control element in elements)
            {
                if (element.Name.AsSpan(NamePrefix.Length).SequenceEqual(field.Name) && field.FieldType.IsInstanceOfType(element))
                {
                    field.SetValue(this, element);
                    break;
                }
            }
        }
    }

    private static FieldInfo[] Fields(Type type)
    {
        if (!FieldsOf.TryGetValue(type, out FieldInfo[]? fields))
        {
            fields = [.. type.GetFields(BindingFlags.Public | BindingFlags.Instance)
                .Where(f => f.DeclaringType != typeof(UdocUIViewResource) && typeof(Control).IsAssignableFrom(f.FieldType))];
            FieldsOf[type] = fields;
        }

        return fields;
    }
}
