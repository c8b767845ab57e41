/*
 * Shows the editors' tree, context menu, inspector form and resizer together on one page, fed by
 * two sample parts. The constructor builds the controls, and the tree then calls back into this
 * class for its nodes, rows and events. Choosing a node sets the chosen part and rebuilds the form
 * from it. Expansion and group names are written back to the parts, so they survive a rebuild of
 * the tree, while most other events just add a line to the log.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Gallery page for the editors' shared controls, with a small tank as sample data.</summary>
public sealed class EditorGallery : IHierarchySource
{
    private static readonly UiMarkup Markup = new("avares://Vantrel.Game/UI/Documents/galleryeditors.axaml");
    private static readonly string[] Materials = ["Rolled", "Cast", "Spaced"];
    private static readonly string[] Ranks = [.. Enumerable.Range(1, 15).Select(static rank => $"Rank {rank}")];

    private readonly List<Part> _parts = [new("Hull", ["Engine", "Driver", "Tanks"]), new("Turret", ["Gun", "Sight", "Commander"]) { IsOpen = true }];
    private Part _chosen;

    public EditorGallery()
    {
        // Must precede BuildForm, which reads the chosen part's name.
        _chosen = _parts[0];
        Root = (Panel)Markup.Build();
        Menu = UIContextMenu.Create(Root, UDocUIUtil.SharedTemplate);
        Tree = new HierarchyTreeController(Add("tpl-hier-panel", "Tree"), UDocUIUtil.SharedTemplate("tpl-hier-node"), this, Menu);
        Tree.SetTitle("Hierarchy");
        Tree.SetSearchHint("Search");
        Tree.Attach();
        Tree.Rebuild();

        Form = new InspectorBuilder(UDocUIUtil.SharedTemplate, Root.Part<StackPanel>("Form"));
        BuildForm();
        Add("tpl-snap-control", "Snap");
        Resizer = new UIPanelResizer(Root.Part<Border>("Handle"), Root.Part<Border>("Dock"), Root, UIResizeAxis.Horizontal, min: 240, maxRatio: 0.4, invertDelta: false);
        Resizer.Attach();
    }

    public Panel Root { get; }
    public UIContextMenu Menu { get; }
    public HierarchyTreeController Tree { get; }
    public InspectorBuilder Form { get; }
    public UIPanelResizer Resizer { get; }

    /// <summary>Log of the events that the page received, in order.</summary>
    public List<string> Heard { get; } = [];

    public void BuildHierarchy(HierarchyBuilder builder)
    {
        foreach (Part part in _parts)
        {
            // The builder adds nodes to the innermost open group, so each push needs its pop after
            // the leaves. Keys come from the names: renaming Turret to Tower also turns the key
            // "Turret/Gun" into "Tower/Gun".
            builder.PushGroup(part.Name, part.Name, part, part.IsOpen);
            foreach (string detail in part.Details)
                builder.AddLeaf($"{part.Name}/{detail}", detail, part);
            builder.PopGroup();
        }
    }

    public void BindNode(HierarchyNode node, HierarchyNodeRow row)
    {
        row.SetName(node.name);
        row.SetDetail(!node.isGroup);
        row.SetOff(node.name == "Sight");
        if (node.isGroup)
            row.SetCountBadge(((Part)node.payload!).Details.Count);
        else
            row.SetBadge(null);
    }

    public void OnSelectionChanged(IReadOnlyList<HierarchyNode> selection)
    {
        Heard.Add($"chosen {string.Join(' ', selection.Select(static node => node.name))}");
        // An empty selection leaves the last part and its form in place. With several nodes
        // chosen, the first one decides.
        if (selection.Count == 0)
            return;

        _chosen = (Part)selection[0].payload!;
        BuildForm();
    }

    public void OnNodeActivated(HierarchyNode node) => Heard.Add($"activated {node.name}");

    public void OnGroupExpandedChanged(HierarchyNode node, bool expanded) => ((Part)node.payload!).IsOpen = expanded;

    public void OnNodeRenamed(HierarchyNode node, string newName)
    {
        Heard.Add($"renamed {node.name} {newName}");
        // A leaf's payload is its group's part, so without this check renaming Gun would rename
        // Turret. A leaf's new name is logged but not stored, and the rebuild supplies the old one
        // again.
        if (node.isGroup)
            ((Part)node.payload!).Name = newName;
        Tree.Rebuild();
    }

    public void BuildContextMenu(HierarchyNode node, IReadOnlyList<HierarchyNode> selection, UIContextMenu menu) => menu
        .AddHint($"{selection.Count} chosen")
        .AddItem("Rename", () => Tree.BeginRename(node.key), accent: true)
        .AddItem("Duplicate", () => Heard.Add($"duplicated {node.name}"))
        .AddDivider()
        .AddItem("Delete", () => Heard.Add($"deleted {node.name}"), danger: true);

    /// <summary>
    /// Fills the form with fixed sample values; only the title and the label depend on the chosen
    /// part. Edits are not stored in the part, so choosing a node brings the samples back.
    /// </summary>
    private void BuildForm()
    {
        Form.Begin();
        Form.AddTitle(_chosen.Name);
        Form.AddHelp("Drag over a name to change its number.");
        Form.BeginSection("Armour");
        Number("Thickness", 80, isOn: true);
        Number("Angle", 30.5f, isOn: false);
        Form.AddSlider("Quality", "Quality", 0.7f, 0, 1, whole: false);
        Step("Material", Materials, 1);
        Form.EndSection();

        Form.BeginSection("Place");
        InspectorVector3Row offset = Form.AddVector3("Offset", "Offset");
        (float value, NumberScrubControl scrub)[] axes = [(0.25f, offset.x), (1.4f, offset.y), (-2, offset.z)];
        foreach ((float value, NumberScrubControl scrub) in axes)
            scrub.SetDisplayValue(value);
        offset.SetResetVisible(true);
        Form.AddEnum("Rank", "Rank", Ranks, 4);
        Form.AddToggle("Mirrored", "Mirrored", true);
        Form.AddText("Label", "Label", _chosen.Name);
        Form.AddColor("Paint", "Paint", new Color(0.35f, 0.4f, 0.25f));
        Form.AddButton("Mesh", "Mesh", "Edit");
        Form.EndSection();

        // The loop variable is new in each pass, so each button's lambda logs its own action.
        foreach (string action in (string[])["Copy", "Paste", "Mirror", "Reset", "Delete"])
            Form.AddAction(action, () => Heard.Add(action), danger: action == "Delete");
        Form.End();
    }

    private void Number(string name, float value, bool isOn)
    {
        InspectorNumberRow row = Form.AddNumber(name, name, whole: false, isOn);
        // Setting the display value raises no change, so building the form adds nothing to the
        // log.
        row.scrub.SetDisplayValue(value);
        // Entries with the ellipsis come from a drag in progress, those without from typed text.
        // The end of a drag sends no value of its own.
        row.scrub.onValueChanged = (text, isDragging) => Heard.Add($"{name} {text}{(isDragging ? " …" : "")}");
        row.SetResetVisible(isOn);
    }

    private void Step(string name, string[] choices, int index)
    {
        InspectorEnumRow row = Form.AddEnum(name, name, choices, index);
        // Steps back by adding one less than the length, because % keeps a negative sign in C#.
        // From index 0 of three choices, (0 + 2) % 3 gives 2, the last one, where -1 would give an
        // invalid index.
        row.onPrev = () => Move(choices.Length - 1);
        row.onNext = () => Move(1);

        // Both handlers share the captured index parameter, which holds this row's position
        // between clicks.
        void Move(int step)
        {
            index = (index + step) % choices.Length;
            row.value.Text = choices[index];
        }
    }

    private Control Add(string template, string panelName) => UDocUIUtil.SharedTemplate(template).CloneInto(Root.Part<Panel>(panelName));

    /// <summary>
    /// A class rather than a value, so the list, the node payloads and the chosen part refer to one
    /// object, and a change through a payload reaches them all.
    /// </summary>
    private sealed class Part(string name, List<string> details)
    {
        public string Name { get; set; } = name;
        public List<string> Details { get; } = details;
        public bool IsOpen { get; set; }
    }
}
