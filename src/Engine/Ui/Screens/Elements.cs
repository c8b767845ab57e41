using Avalonia.Controls;
using Avalonia.LogicalTree;

namespace Vantrel.Engine;

/// <summary>Looks through the markup of screens.</summary>
public static class Elements
{
    /// <summary>
    /// The root and all below it, each before what it contains. The toolkit's own way passes every element up through all levels above it,
    /// and screens are searched often.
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
