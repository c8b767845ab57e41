using Avalonia.Media;
using Color = Vantrel.Engine.Color;

namespace Vantrel.Core.Data;

/// <summary>An element of the inspector without a stored value.</summary>
public abstract class ToolProperty;

/// <summary>Heading of a section in the inspector.</summary>
public sealed class DisplayTitleLabelProperty(string value, bool isLocalized) : ToolProperty
{
    public Color textColor = new(1, 1, 1);
    public FontWeight fontStyle = FontWeight.Normal;

    private readonly string _value = value;
    private readonly bool _isLocalized = isLocalized;

    public string GetDisplayName() => _isLocalized ? LocalizationManager.Get(_value) : _value;
}

/// <summary>A row of text that explains something.</summary>
public sealed class DisplayContentLabelProperty(string value, bool isLocalized) : ToolProperty
{
    private readonly string _value = value;
    private readonly bool _isLocalized = isLocalized;

    public string GetDisplayName() => _isLocalized ? LocalizationManager.Get(_value) : _value;
}

/// <summary>A row of text that can have a button for a page of the manual.</summary>
public sealed class HelpBoxProperty(string value, string url) : ToolProperty
{
    private readonly string _value = value;
    private readonly string _url = url;

    /// <summary>False if this build has no address for the page. There is no button then.</summary>
    public bool HasUrl => _url.Length > 0;

    /// <summary>Creates a row for a page of the manual. It has a button only if the build has an address for the page.</summary>
    public static HelpBoxProperty ForManual(string value, string page)
    {
        string manual = BuildSetting.Get("LinkManual");
        return new HelpBoxProperty(value, manual.Length > 0 ? manual.TrimEnd('/') + page : "");
    }

    public string GetDisplayName() => LocalizationManager.Get(_value);

    public void JumpUrl() => WebViewManager.Instance.OpenURL(_url);
}
