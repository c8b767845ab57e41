using Avalonia.Controls;
using Avalonia.Media;

namespace Vantrel.Core;

/// <summary>Button that folds elements away and back. Its arrow flips, and the profile stores the state.</summary>
public sealed class ArrowToggleComponent
{
    private const string StorageGroup = "ArrowToggle";

    private readonly string _savePrefix;
    private readonly Control[] _targets;
    private readonly ScaleTransform _arrow = new();

    /// <param name="isToggleOn">Initial state, while the profile has none.</param>
    public ArrowToggleComponent(string savePrefix, Button toggleBtn, Control[] targets, bool isToggleOn)
    {
        (_savePrefix, _targets) = (savePrefix, targets);
        (toggleBtn.Content as Control ?? toggleBtn).RenderTransform = _arrow;
        toggleBtn.Click += (_, _) => Toggle(!IsToggledOn);
        Toggle(CommonDataManager.Instance.GetPropertyValue(StorageGroup, savePrefix, isToggleOn));
    }

    public bool IsToggledOn { get; private set; }

    public void Toggle(bool state)
    {
        IsToggledOn = state;
        foreach (Control target in _targets)
            target.IsVisible = state;
        _arrow.ScaleY = state ? 1 : -1;
        CommonDataManager.Instance.SetPropertyValue(StorageGroup, _savePrefix, state);
    }
}
