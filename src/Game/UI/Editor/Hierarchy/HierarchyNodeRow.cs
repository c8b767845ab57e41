using System.Globalization;
using Avalonia.Controls;
using Avalonia.VisualTree;

namespace Vantrel.Core;

/// <summary>Visible row of an editor's tree, and what the editor can set on it.</summary>
public sealed class HierarchyNodeRow
{
    public const string GroupClass = "g-hier-node--group", DetailClass = "g-hier-node--detail", OffClass = "g-hier-node--off";

    /// <summary>Badge texts up to this count are cached, as scrolling needs them again and again.</summary>
    private const int MaxInternedCount = 512;

    private static readonly List<string> CountBadges = [];

    private readonly Control _root, _icon;
    private readonly TextBlock _nameLabel, _badgeLabel;
    private string _iconClass = "";

    public HierarchyNodeRow(Control root)
    {
        _root = root;
        _icon = root.Part<Control>("hier-node-icon");
        _nameLabel = root.Part<TextBlock>("hier-node-name");
        _badgeLabel = root.Part<TextBlock>("hier-node-badge");
        renameField = root.Part<TextField>("hier-node-rename");
        root.Tag = this;
    }

    public TextField renameField { get; }
    public HierarchyNode Node { get; private set; }
    public bool IsRenaming { get; private set; }

    /// <summary>The row that an element belongs to, or null.</summary>
    public static HierarchyNodeRow? Of(object? element)
    {
        for (var at = element as Avalonia.Visual; at is not null; at = at.GetVisualParent())
        {
            if (at is Control { Tag: HierarchyNodeRow row })
                return row;
        }

        return null;
    }

    /// <summary>Formats a number of items, as in "(12)".</summary>
    public static string GetCountBadge(int count)
    {
        if (count is < 0 or > MaxInternedCount)
            return Write(count);

        while (CountBadges.Count <= count)
            CountBadges.Add(Write(CountBadges.Count));
        return CountBadges[count];

        static string Write(int count) => $"({count.ToString(CultureInfo.InvariantCulture)})";
    }

    public void SetName(string text) => _nameLabel.Text = text;

    /// <summary>Sets a short text after the name; empty for none.</summary>
    public void SetBadge(string? text)
    {
        _badgeLabel.Text = text;
        ShowBadge();
    }

    public void SetCountBadge(int count) => SetBadge(GetCountBadge(count));
    public void SetDetail(bool detail) => _root.Classes.Set(DetailClass, detail);
    public void SetOff(bool off) => _root.Classes.Set(OffClass, off);

    /// <param name="styleClass">Style class of the icon; empty for no icon.</param>
    public void SetIcon(string styleClass)
    {
        if (styleClass == _iconClass)
            return;

        if (_iconClass.Length > 0)
            _icon.Classes.Remove(_iconClass);
        _iconClass = styleClass;
        if (styleClass.Length > 0)
            _icon.Classes.Add(styleClass);
    }

    public void ApplyNode(HierarchyNode node)
    {
        Node = node;
        _root.Classes.Set(GroupClass, node.isGroup);
    }

    /// <summary>Shows or hides the field for renaming, in place of the name. False if nothing changed.</summary>
    public bool SetRenaming(bool renaming, string value)
    {
        bool isNew = renaming != IsRenaming;
        if (renaming && isNew)
            renameField.SetQuietly(value);

        IsRenaming = renaming;
        UDocUIUtil.SetVisible(_nameLabel, !renaming);
        UDocUIUtil.SetVisible(renameField, renaming);
        ShowBadge();
        return isNew;
    }

    public void FocusRename() => renameField.After(0, () =>
    {
        renameField.Focus();
        renameField.SelectAll();
    });

    private void ShowBadge() => UDocUIUtil.SetVisible(_badgeLabel, !IsRenaming && !string.IsNullOrEmpty(_badgeLabel.Text));
}
