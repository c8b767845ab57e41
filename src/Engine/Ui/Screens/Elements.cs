using Avalonia.Controls;
using Avalonia.LogicalTree;

namespace Vantrel.Engine;

/// <summary>Searches element trees.</summary>
public static class Elements
{
    /// <summary>
    /// The root and its logical descendants, parents first. The toolkit's own enumeration passes each element up through all levels
    /// above it, which is too slow for frequent searches.
    /// </summary>
    public static IEnumerable<Control> SelfAndDescendants(Control root)
    {
        var open = new Stack<ILogical>([root]);
        while (open.TryPop(out ILogical? element))
        {
            if (element is Control control)
                yield return control;
            for (int i = element.LogicalChildren.Count - 1; i >= 0; i--)
                open.Push(element.LogicalChildren[i]);
        }
    }
}
