/*
 * Turns a tap on the armour view into a numbered list of what the ray passes through. HandleTapRay
 * stores the ray and calls Refresh, which casts it anew and can be rerun without a tap when the
 * test shell changes. LateUpdate keeps the marker on the nearest hit as the camera moves.
 * InitResources must come before the first tap, since the vehicle and the main component are used
 * without a null check.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Lists the plates and modules under a tap, nearest first, and marks the point.</summary>
public sealed class ArmorHitInfoXmlComponent : ArmorXmlComponent, ILateUpdatable
{
    /// <summary>
    /// MinCosine limits the effective thickness to 100 times the plate's: 80 mm count as 160 at
    /// 60°, and at 90° as 8000 instead of a value without bounds.
    /// </summary>
    private const float RayLength = 50, MinCosine = 0.01f;
    private const int MaxHits = 64;

    private Camera? _baseCamera;
    private ArmorMainXmlComponent? _main;
    private Transform? _vehicle;

    /// <summary>Ray and hit point of the last tap, relative to the vehicle.</summary>
    private Ray? _touchRay;
    private Vector3? _focusPoint;

    /// <summary>Line-of-sight thickness of a plate, for an angle of impact to its normal.</summary>
    public static int EffectiveThickness(int armor, float degrees) => IntMath.Round(armor / Math.Max(Math.Cos(double.DegreesToRadians(degrees)), MinCosine));

    public void InitResources(Camera baseCamera, ArmorMainXmlComponent main, Transform vehicle) => (_baseCamera, _main, _vehicle) = (baseCamera, main, vehicle);

    public void HandleTapRay(Ray ray)
    {
        // Stored this way so that a later Refresh hits the same spot after the vehicle has moved
        // or turned.
        _touchRay = new Ray(_vehicle!.ToLocal(ray.Origin), _vehicle.DirectionToLocal(ray.Direction));
        Refresh();
    }

    /// <summary>Lists the plates and modules under the last tap, for the current test shell.</summary>
    public void Refresh()
    {
        if (_touchRay is not { } touch)
            return;

        var ray = new Ray(_vehicle!.ToWorld(touch.Origin), _vehicle.DirectionToWorld(touch.Direction));

        view.ArmorHitContainer.Children.Clear();
        view.ArmorListContainer.Children.Clear();
        Span<RayHit> hits = stackalloc RayHit[MaxHits];
        hits = hits[..Physics.RaycastAll(ray.Origin, ray.Direction, hits, RayLength, RayUtil.ArmourMask)];
        hits.Sort(static (a, b) => a.Distance.CompareTo(b.Distance));
        // The numbers count all hits, so a collider without an armour piece leaves a gap in the
        // list, such as #1, #3.
        for (int i = 0; i < hits.Length; i++)
        {
            if (BaseArmorMono.GetFromCollider(hits[i].ColliderId) is { } piece)
                AddEntry($"#{i + 1}", piece, Turn.Between(-ray.Direction, hits[i].Normal));
        }

        _focusPoint = hits.IsEmpty ? null : _vehicle.ToLocal(hits[0].Point);
        view.ArmorListPanel.IsVisible = view.FocusPoint.IsVisible = !hits.IsEmpty && !_main!.IsModuleReplay;
    }

    public void LateUpdate(float dt)
    {
        if (_focusPoint is not { } point || !_baseCamera.Exists())
            return;

        // A negative Z means a point behind the camera, where its screen position would mislead,
        // so the mark is parked.
        Vector3 seen = _baseCamera.WorldToScreen(_vehicle!.ToWorld(point));
        CanvasMark.Place(view.FocusPoint, seen.Z < 0 ? CanvasMark.Parked : seen.AsVector2());
    }

    private static void Write(Control entry, string label, string text) => entry.Part<TextBlock>(label).Text = text;

    /// <summary>
    /// Expects an angle from 0 to 180°; a hit at 150° to the normal counts as 30°.
    /// </summary>
    private void AddEntry(string number, BaseArmorMono piece, float degrees)
    {
        // Both sides of a plate count alike.
        degrees = MathF.Min(degrees, 180 - degrees);
        int armor = piece.GetArmor(_main!.TestBullet);
        string name = PieceNames.Of(piece);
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
}
