using Avalonia.Controls;

namespace Vantrel.Engine;

/// <summary>A row of a tree: indentation by depth, an arrow that expands and collapses a group, and the content.</summary>
public sealed class TreeRowFrame : DockPanel
{
    private const double IndentPerLevel = 16;
    private const string ExpandedClass = "expanded";

    private readonly Button _arrow = new() { Name = "arrow", Classes = { "tree-arrow" }, Content = new Icon() };
    private int _id;

    internal TreeRowFrame(Control content, Action<int> toggle)
    {
        Content = content;
        _arrow.Click += (_, _) => toggle(_id);
        Children.AddRange([_arrow, content]);
    }

    public Control Content { get; }

    internal void Show(TreeRow row)
    {
        _id = row.Node.Id;
        _arrow.Margin = new Avalonia.Thickness(row.Depth * IndentPerLevel, 0, 0, 0);
        _arrow.Classes.Set(ExpandedClass, row.IsExpanded);
        bool isGroup = row.Node.Children is { Count: > 0 };
        (_arrow.Opacity, _arrow.IsHitTestVisible) = (isGroup ? 1 : 0, isGroup);
    }
}
