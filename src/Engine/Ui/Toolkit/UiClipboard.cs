/*
 * Passes the toolkit's copy and paste on to the clipboard text of the display, and keeps no state
 * of its own.
 */
using Avalonia.Input;
using Avalonia.Input.Platform;

namespace Vantrel.Engine;

/// <summary>Connects text fields to the clipboard of the window. Supports only text.</summary>
internal sealed class UiClipboard(IDisplay display) : IClipboard
{
    /// <summary>
    /// Null, or data without text, empties the clipboard.
    /// </summary>
    public async Task SetDataAsync(IAsyncDataTransfer? dataTransfer) =>
        display.Clipboard = dataTransfer is null ? "" : await dataTransfer.TryGetTextAsync() ?? "";

    public Task<IAsyncDataTransfer?> TryGetDataAsync()
    {
        var data = new DataTransfer();
        data.Add(DataTransferItem.CreateText(display.Clipboard));
        return Task.FromResult<IAsyncDataTransfer?>(data);
    }

    public Task ClearAsync()
    {
        display.Clipboard = "";
        return Task.CompletedTask;
    }

    /// <summary>
    /// Only the text is stored, so there is never a data object of this process to hand back.
    /// </summary>
    public Task<IAsyncDataTransfer?> TryGetInProcessDataAsync() => Task.FromResult<IAsyncDataTransfer?>(null);
    public Task FlushAsync() => Task.CompletedTask;
}
