/*
 * Shows the system's file dialog and hands the player's choice back as a task. PickFile packs what
 * must outlive the call into a FileQuestion, whose handle travels through SDL as a plain number.
 * OnAnswer turns that number back into the question, releases its memory and completes the task.
 */
using System.Runtime.CompilerServices;
using System.Runtime.InteropServices;
using SDL;
using static SDL.SDL3;

namespace Vantrel.Engine;

public sealed unsafe partial class SdlDisplay
{

    /// <summary>
    /// The task yields null both when the player cancels and when no dialog could be shown; only
    /// the latter is logged.
    /// </summary>
    public Task<string?> PickFile(FileDialogOptions options)
    {
        var question = new FileQuestion(this, options.Filters);
        SDL_PropertiesID properties = SDL_CreateProperties();
        SDL_SetStringProperty(properties, SDL_PROP_FILE_DIALOG_TITLE_STRING, options.Title);
        SDL_SetPointerProperty(properties, SDL_PROP_FILE_DIALOG_WINDOW_POINTER, (nint)_window);
        if (options.StartFolder is not null)
            SDL_SetStringProperty(properties, SDL_PROP_FILE_DIALOG_LOCATION_STRING, options.StartFolder);
        if (options.Filters.Count > 0)
        {
            SDL_SetPointerProperty(properties, SDL_PROP_FILE_DIALOG_FILTERS_POINTER, (nint)question.Filters);
            SDL_SetNumberProperty(properties, SDL_PROP_FILE_DIALOG_NFILTERS_NUMBER, options.Filters.Count);
        }

        SDL_FileDialogType type = options.Save ? SDL_FileDialogType.SDL_FILEDIALOG_SAVEFILE : SDL_FileDialogType.SDL_FILEDIALOG_OPENFILE;
        // While the dialog is open, the handle keeps the question from being garbage collected, as
        // native code holds only its number. OnAnswer frees it.
        SDL_ShowFileDialogWithProperties(type, &OnAnswer, (nint)GCHandle.Alloc(question), properties);
        SDL_DestroyProperties(properties);
        return question.Answer.Task;
    }

    /// <summary>Called on any thread. Code that awaits the answer resumes in its own context.</summary>
    [UnmanagedCallersOnly(CallConvs = [typeof(CallConvCdecl)])]
    private static void OnAnswer(nint user, byte** files, int filter)
    {
        GCHandle handle = GCHandle.FromIntPtr(user);
        var question = (FileQuestion)handle.Target!;
        handle.Free();
        question.Free();
        // A null list means an error, whereas a list that starts with null means that nothing was
        // chosen. SDL keeps errors per thread, so the text must be read here.
        if (files == null)
        {
            EngineLog.Warning($"No file chooser could be shown: {SDL_GetError()}");
        }

        question.Answer.SetResult(files == null || files[0] == null ? null : Marshal.PtrToStringUTF8((nint)files[0]));
    }

    /// <summary>An open file dialog. Its filters must stay in memory until the player has answered.</summary>
    private sealed class FileQuestion
    {
        private readonly int _count;

        public FileQuestion(SdlDisplay display, IReadOnlyList<(string Label, string Endings)> filters)
        {
            Display = display;
            _count = filters.Count;
            // Native memory, because SDL keeps the pointer after PickFile has returned and the
            // garbage collector must not move it.
            Filters = (SDL_DialogFileFilter*)NativeMemory.Alloc((nuint)(sizeof(SDL_DialogFileFilter) * Math.Max(1, _count)));
            for (int i = 0; i < _count; i++)
            {
                Filters[i].name = (byte*)Marshal.StringToCoTaskMemUTF8(filters[i].Label);
                Filters[i].pattern = (byte*)Marshal.StringToCoTaskMemUTF8(filters[i].Endings);
            }
        }

        public SdlDisplay Display { get; }
        public SDL_DialogFileFilter* Filters { get; }
        /// <summary>
        /// Without this option, code awaiting the answer could run inside SDL's callback.
        /// </summary>
        public TaskCompletionSource<string?> Answer { get; } = new(TaskCreationOptions.RunContinuationsAsynchronously);

        /// <summary>
        /// Must run exactly once, after SDL is done with the filters. The strings go first, since
        /// only the array knows their addresses.
        /// </summary>
        public void Free()
        {
            for (int i = 0; i < _count; i++)
            {
                Marshal.FreeCoTaskMem((nint)Filters[i].name);
                Marshal.FreeCoTaskMem((nint)Filters[i].pattern);
            }

            NativeMemory.Free(Filters);
        }
    }
}
