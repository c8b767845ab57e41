/*
 * Shows what the soldier's weapons report through OnDamagedArmy, and the pawn's running totals. A
 * kill or hit shows a marker at the crosshair and a label with a score, both through Show, which
 * records in _signs when each must go. Update hides them once the game time reaches that end. The
 * totals have listeners of their own and stay visible.
 */
using Avalonia.Controls;
using Vantrel.Core.FPS;

namespace Vantrel.Core;

/// <summary>Hit and kill markers at the crosshair. The damage of hits in quick succession adds up.</summary>
public sealed class ArmyDamageComponent : ArmyUIComponent, IUpdatable
{
    private const float MarkerSeconds = 0.5f, LabelSeconds = 2;

    /// <summary>Visible markers and labels, each with the game time at which it disappears.</summary>
    private readonly List<(Control Sign, float End)> _signs = [];
    /// <summary>
    /// One label for kills and one for hits, cloned from the template and reused, so a new hit
    /// rewrites its label instead of adding another.
    /// </summary>
    private Control _killRect = null!, _hitRect = null!;
    private float _recentDamage;

    public override void OnActivate()
    {
        var labels = (Panel)view.damageTemplate.Parent!;
        (_killRect, _hitRect) = (view.damageTemplate.CloneInto(labels), view.damageTemplate.CloneInto(labels));
        _killRect.IsVisible = _hitRect.IsVisible = false;
        ShowTotals();
    }

    public override void AddListeners()
    {
        base.AddListeners();
        foreach (ArmyWeapon weapon in Container.weapons)
            Listen(() => weapon.OnDamagedArmy += OnDamagedArmy, () => weapon.OnDamagedArmy -= OnDamagedArmy);
        Listen(ArmyPawn.totalDamage, (_, _) => ShowTotals());
        Listen(ArmyPawn.totalDestroyed, (_, _) => ShowTotals());
    }

    public void Update(float dt)
    {
        // Runs backwards because RemoveAt shifts the later entries down.
        for (int i = _signs.Count - 1; i >= 0; i--)
        {
            if (GameTime.Now < _signs[i].End)
                continue;

            _signs[i].Sign.IsVisible = false;
            _signs.RemoveAt(i);
        }
    }

    private void OnDamagedArmy(WeaponDamageCallBackInfo info)
    {
        // A kill shows its own damage and leaves the running sum of hits alone.
        if (info.damageType == WeaponDamageCallBackInfo.DamageType.Kill)
        {
            Show(view.crosshairKill, MarkerSeconds);
            ShowLabel(_killRect, "ArmyKill", info.damage);
            return;
        }

        // The label's visibility decides whether the sum goes on. Hits of 30 and then 25 within
        // two seconds show 55, and the second restarts the two seconds; once the label has gone,
        // the next 25 shows 25.
        _recentDamage = info.damage + (_hitRect.IsVisible ? _recentDamage : 0);
        Show(view.crosshairHit, MarkerSeconds);
        ShowLabel(_hitRect, "ArmyHit", _recentDamage);
    }

    private void ShowLabel(Control label, string word, float score)
    {
        label.Part<TextBlock>("Type").Text = LocalizationManager.Get(word);
        // The cast drops the fraction, so 34.9 shows as 34, while _recentDamage keeps it for the
        // sum.
        label.Part<TextBlock>("Score").Text = StringManager.Instance.GetString((int)score);
        Show(label, LabelSeconds);
    }

    /// <summary>
    /// Removes the sign's earlier entry first, so that it has one end time. Otherwise the older
    /// entry would hide it too soon.
    /// </summary>
    private void Show(Control sign, float seconds)
    {
        _signs.RemoveAll(shown => shown.Sign == sign);
        _signs.Add((sign, GameTime.Now + seconds));
        sign.IsVisible = true;
    }

    private void ShowTotals()
    {
        view.damage.Text = StringManager.Instance.GetString(ArmyPawn.totalDamage.Get());
        view.destroy.Text = StringManager.Instance.GetString(ArmyPawn.totalDestroyed.Get());
    }
}
