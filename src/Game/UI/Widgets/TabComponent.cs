using Avalonia.Controls;
using Avalonia.Interactivity;

namespace Vantrel.Core;

/// <summary>Group of options, one of which is selected. Buttons select themselves when clicked; the owner shows the selection.</summary>
public sealed class TabComponent : IDisposable
{
    private readonly Control[] _options;
    private readonly Action<int, Control> _selectedCallback;
    private readonly Action<Control[]> _unselectedCallback;

    /// <param name="unselectedCallback">Called with all other options, after the callback for the selected one.</param>
    public TabComponent(Control[] options, Action<int, Control> selectedCallback, Action<Control[]> unselectedCallback)
    {
        (_options, _selectedCallback, _unselectedCallback) = (options, selectedCallback, unselectedCallback);
        foreach (Button button in options.OfType<Button>())
            button.Click += OnClick;
    }

    public void SelectOption(int index)
    {
        _selectedCallback(index, _options[index]);
        _unselectedCallback(Array.FindAll(_options, option => option != _options[index]));
    }

    public void Dispose()
    {
        foreach (Button button in _options.OfType<Button>())
            button.Click -= OnClick;
    }

    private void OnClick(object? sender, RoutedEventArgs e) => SelectOption(Array.IndexOf(_options, sender));
}
