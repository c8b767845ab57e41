using System.Globalization;
using System.Text.RegularExpressions;
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Lists the plates and modules that lie under a tap, nearest first, and keeps a mark on the place.</summary>
public sealed partial class ArmorHitInfoXmlComponent : ArmorXmlComponent, ILateUpdatable
{
    private const float Reach = 50, LeastCosine = 0.01f;
    private const int MostHits = 64;

    private Camera? _baseCamera;
    private ArmorMainXmlComponent? _main;
    private Ray? _touchRay;
    private Vector3? _focusWorldPoint;
    private ViewPose _lastCamera;
    private float _lastCameraFov;

    /// <summary>How far a shell has to go through a plate that it meets at this angle to the normal.</summary>
    public static int EffectiveThickness(int armor, float degrees) => Whole.Round(armor / Math.Max(Math.Cos(double.DegreesToRadians(degrees)), LeastCosine));

    public void InitResources(Camera baseCamera, ArmorMainXmlComponent main) => (_baseCamera, _main) = (baseCamera, main);

    public void HandleTapRay(Ray ray)
    {
        _touchRay = ray;
        Refresh();
    }

    /// <summary>Follows the last tap once more, for the test shell as it is now.</summary>
    public void Refresh()
    {
        if (_touchRay is not { } ray || _main is null)
            return;

        view.ArmorHitContainer.Children.Clear();
        view.ArmorListContainer.Children.Clear();
        Span<RayHit> hits = stackalloc RayHit[MostHits];
        hits = hits[..Physics.RaycastAll(ray.Origin, ray.Direction, hits, Reach, RayUtil.ArmourMask)];
        hits.Sort(static (a, b) => a.Distance.CompareTo(b.Distance));
        for (int i = 0; i < hits.Length; i++)
        {
            if (BaseArmorMono.GetFromCollider(hits[i].ColliderId) is { } piece)
                AddEntry($"#{i + 1}", piece, Turn.Between(-ray.Direction, hits[i].Normal));
        }

        _focusWorldPoint = hits.IsEmpty ? null : hits[0].Point;
        view.ArmorListPanel.IsVisible = view.FocusPoint.IsVisible = !hits.IsEmpty && !_main.IsModuleReplay;
        UpdateFocusPosition();
    }

    public void LateUpdate(float dt)
    {
        if (_focusWorldPoint is not null && _baseCamera.IsAlive() &&
            !(ViewPose.Of(_baseCamera.Transform).IsNear(_lastCamera, 0.01f, 0.05f) && ViewPose.IsSameLens(_baseCamera.FieldOfView, _lastCameraFov)))
            UpdateFocusPosition();
    }

    private static void Write(Control entry, string label, string text) => UDocUIUtil.FindElement<TextBlock>(entry, label)!.Text = text;

    /// <summary>Models write the thickness behind the name of a plate. The list has a column for that.</summary>
    [GeneratedRegex(@"_\d+$")]
    private static partial Regex ThicknessInName();

    /// <summary>Parts that there are several of have a number, which says nothing to players.</summary>
    [GeneratedRegex(@"(?<=[a-z])\d*(?=[A-Z])")]
    private static partial Regex BetweenWords();

    /// <summary>Our own models call a plate "TurretFront", or "InterTurretFront" if there is room behind it. Others may have names without such words.</summary>
    internal static string NameOfPlate(string node)
    {
        string[] words = [.. BetweenWords().Split(node.Replace(" ", "")).Where(static word => word != "Inter")];
        var parts = new List<string>();
        for (int start = 0, end; start < words.Length; start = end)
        {
            // An "OilCooler" has a text of its own, and so has no "Oil".
            end = words.Length;
            while (end > start && !LocalizationManager.LanguageKey.ContainsKey(KeyOf(start, end)))
                end--;
            if (end == start)
                return node;
            parts.Add(LocalizationManager.Get(KeyOf(start, end)));
        }

        if (parts.Count == 0)
            return node;
        string name = string.Join(", ", parts);
        return char.ToUpper(name[0], CultureInfo.InvariantCulture) + name[1..];

        string KeyOf(int start, int end) => "plate_" + string.Concat(words[start..end]);
    }

    private void AddEntry(string number, BaseArmorMono piece, float degrees)
    {
        // On the way out, plates are met from behind.
        degrees = MathF.Min(degrees, 180 - degrees);
        int armor = piece.GetArmor(_main!.TestBullet);
        string name = ThicknessInName().Replace(piece.GetDisplayName(), "").Replace(";", ", ");
        if (piece is not InternalModule)
            name = NameOfPlate(name);

        Control row = ctrl.GetTemplate("tpl-armor-list-entry")!.CloneInto(view.ArmorListContainer);
        Write(row, "list-index", number);
        Write(row, "list-name", name);
        Write(row, "list-armor", ShellTexts.WithUnit(armor, "mm"));
        Write(row, "list-angle", ShellTexts.Number(degrees, "0.0") + "°");
        Write(row, "list-effective", "≈" + ShellTexts.WithUnit(EffectiveThickness(armor, degrees), "mm"));
        if (piece is not InternalModule module)
            return;

        Control card = ctrl.GetTemplate("tpl-armor-hit-entry")!.CloneInto(view.ArmorHitContainer);
        Write(card, "hit-index", number);
        Write(card, "hit-name", name);
        Write(card, "hit-detail", ModuleInfoText.GetModuleInfo(module));
    }

    private void UpdateFocusPosition()
    {
        if (_focusWorldPoint is not { } point || !_baseCamera.IsAlive())
            return;

        (_lastCamera, _lastCameraFov) = (ViewPose.Of(_baseCamera.Transform), _baseCamera.FieldOfView);
        Vector3 seen = _baseCamera.WorldToScreen(point);
        CanvasMark.Place(view.FocusPoint, new Vector2(seen.X, seen.Y));
    }
}
