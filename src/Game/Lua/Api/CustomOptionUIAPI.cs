namespace Vantrel.Core;

/// <summary>A panel of options that scripts fill, from top to bottom. Its texts can be text keys; others are shown unchanged.</summary>
[LuaApi]
public static class CustomOptionUIAPI
{
    private static UniversalSettingComponent? Rows => GameMainCustomOptionComponent.Instance?._settingComponent;

    /// <summary>Shows or hides the panel, and removes everything from it.</summary>
    public static void ToggleUI(bool state)
    {
        LuaOwner.RemoveCleanup(nameof(CustomOptionUIAPI));
        GameMainCustomOptionComponent.Instance?.ToggleUI(state, null);
        if (state)
            LuaOwner.RegisterCleanup(nameof(CustomOptionUIAPI), static () => GameMainCustomOptionComponent.Instance?.ToggleUI(false, null));
    }

    /// <summary>Adds a heading.</summary>
    public static void AddTitle(string title) => Rows?.AddTitle(title);

    /// <summary>Adds a paragraph.</summary>
    public static void AddText(string text) => Rows?.AddText(text);

    /// <summary>Adds a choice between several values.</summary>
    /// <param name="label">What is chosen.</param>
    /// <param name="value">The present choice.</param>
    /// <param name="options">All choices.</param>
    /// <param name="onChanged">Gets the new choice.</param>
    public static void AddOption(string label, string value, string[] options, Action<string> onChanged) => Rows?.AddDropdown(label, value, options, onChanged);

    /// <summary>Adds a slider.</summary>
    /// <param name="label">What the slider sets.</param>
    /// <param name="value">The present value.</param>
    /// <param name="min">Value at the left end.</param>
    /// <param name="max">Value at the right end.</param>
    /// <param name="wholeNumbers">Whether only whole numbers can be set.</param>
    /// <param name="onChanged">Gets the new value when the player lets go.</param>
    public static void AddSlider(string label, float value, float min, float max, bool wholeNumbers, Action<float> onChanged) =>
        Rows?.AddSlider(label, value, min, max, wholeNumbers, onChanged);

    /// <summary>Adds a button.</summary>
    /// <param name="label">Text beside the button.</param>
    /// <param name="buttonText">Text on the button.</param>
    /// <param name="onClick">Called at each click.</param>
    public static void AddButton(string label, string buttonText, Action onClick) => Rows?.AddButton(label, buttonText, onClick);

    /// <summary>Adds a field to type into.</summary>
    /// <param name="label">What is asked.</param>
    /// <param name="value">The present text.</param>
    /// <param name="onChanged">Gets the new text.</param>
    public static void AddInputField(string label, string value, Action<string> onChanged) => Rows?.AddInputField(label, value, onChanged);
}
