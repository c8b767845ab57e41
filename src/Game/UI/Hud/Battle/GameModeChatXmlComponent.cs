/*
 * Shows received chat lines and floating world texts for a few seconds, and sends what the player
 * types. Events append to two lists that run in step with the children of their containers;
 * LateUpdate drops expired entries first and then places the remaining floating texts. The input
 * bar opens and closes through SetInputBar, which ties its visibility to the free pointer and the
 * disabled key bindings, so code that changes the visibility directly would leave those behind.
 */
using Avalonia.Controls;
using Avalonia.Input;
using Avalonia.Interactivity;
using Avalonia.Media;

namespace Vantrel.Core;

/// <summary>Chat of an online battle: the newest messages, an input field, and short texts that float over a point of the world.</summary>
public sealed class GameModeChatXmlComponent : GameModeXmlComponent, ILateUpdatable
{
    private const int MaxChatMessages = 5, MaxPopTexts = 8;
    private const float ChatMessageLifetime = 5, PopTextLifetime = 5;
    private const double CompactLayoutWidth = 900;
    private const string CompactLayoutClass = "gm-chat-layout--compact", TacticClass = "gm-chat-msg--tactic", InClass = "gm-chat-msg--in";

    /// <summary>Floating texts shrink from the maximum to the minimum scale between these distances, in metres.</summary>
    private const float PopTextMinScale = 0.5f, PopTextMaxScale = 1, PopTextMinDis = 5, PopTextMaxDis = 50;

    // The oldest first.
    private readonly List<ChatEntry> _chatEntries = [];
    /// <summary>
    /// New entries are appended with the current time, so both lists stay sorted by age and the
    /// expiry needs to look only at index 0.
    /// </summary>
    private readonly List<PopTextEntry> _popTextEntries = [];

    public override void OnActivate() => view.ChatArea.IsVisible = view.ChatOpenButton.IsVisible = !GameDataManager.OfflineMode.Get();

    public override void BindL10n()
    {
        // Carries the choice over to the newly translated list. A negative value becomes 0, the
        // team, which is the index that Send tests for.
        int target = Math.Max(0, view.ChatTargetDropdown.Value);
        view.ChatTargetDropdown.SetChoices([LocalizationManager.Get("Teammate"), LocalizationManager.Get("All")]);
        view.ChatTargetDropdown.SetQuietly(target);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<BattleChatReceiveEvent>(OnChat);
        Listen<BattlePopTextEvent>(OnPopText);
        Listen<ModeShowVictoryOrDefeatEvent>(OnResult);
        view.ChatOpenButton.Click += OnOpenClicked;
        view.ChatCloseButton.Click += OnCloseClicked;
        view.ChatSendButton.Click += OnSendClicked;
        // Tunnelling brings the key here before the text field handles it, so Enter can send the
        // message instead.
        view.ChatInputField.AddHandler(InputElement.KeyDownEvent, OnKey, RoutingStrategies.Tunnel);
        view.ChatInputBar.PointerPressed += OnBackdropPressed;
        Listen(() => view.root.SizeChanged += OnSizeChanged, () => view.root.SizeChanged -= OnSizeChanged);
        // The handler reports only later changes of size, so the present width is applied once
        // here.
        ApplyLayout();
    }

    public override void RemoveListeners()
    {
        base.RemoveListeners();
        // A bar left open would keep the pointer free and the key bindings off after the component
        // has stopped listening.
        SetInputBar(isVisible: false);
    }

    public void LateUpdate(float dt)
    {
        // A loop, since several entries can expire between two frames.
        while (_chatEntries.Count > 0 && GameTime.Now - _chatEntries[0].StartTime > ChatMessageLifetime)
            DropOldest(_chatEntries, view.ChatMessageContainer);
        while (_popTextEntries.Count > 0 && GameTime.Now - _popTextEntries[0].StartTime > PopTextLifetime)
            DropOldest(_popTextEntries, view.PopTextContainer);
        if (_popTextEntries.Count == 0 || !WorldUIProjector.TryBegin(view.PopTextContainer, out WorldUIProjector projector))
            return;

        Vector3 from = MinimapUtil.GetPlayerPosition();
        foreach (PopTextEntry text in _popTextEntries)
        {
            bool isSeen = projector.TryProject(text.WorldPosition, float.MaxValue, out Vector2 position);
            // Opacity, unlike IsVisible, leaves the text in the layout, so Place has its real size
            // as soon as it comes back into view.
            text.Element.Opacity = isSeen ? 1 : 0;
            if (isSeen)
                text.Place(position, ScaleAt(Vector3.Distance(text.WorldPosition, from)));
        }
    }

    /// <summary>
    /// Linear between the two distances and clamped outside them: 1 up to 5 m, 0.5 from 50 m, and
    /// at 27.5 m, halfway, 0.75.
    /// </summary>
    internal static float ScaleAt(float distance) =>
        PopTextMinScale + (PopTextMaxScale - PopTextMinScale) * Math.Clamp((PopTextMaxDis - distance) / (PopTextMaxDis - PopTextMinDis), 0, 1);

    /// <summary>
    /// Removes by element, not by index, because the chat container holds the newest line first
    /// while its list holds the oldest first. The list must not be empty.
    /// </summary>
    private static void DropOldest<T>(List<T> entries, Panel container) where T : ChatEntry
    {
        container.Children.Remove(entries[0].Element);
        entries.RemoveAt(0);
    }

    private void OnChat(BattleChatReceiveEvent chat)
    {
        Control line = ctrl.GetTemplate("tpl-chat-message")!.Clone();
        TextBlock text = line.Part<TextBlock>("chat-text");
        text.Text = chat.Message;
        text.Classes.Set(TacticClass, chat.IsTacticAction);
        // Added after the line has entered the container, so that the styles can animate from the
        // state without the class.
        text.After(0, () => text.Classes.Add(InClass));
        view.ChatMessageContainer.Children.Insert(0, line);
        _chatEntries.Add(new ChatEntry(line, GameTime.Now));
        // One check is enough, as each event adds one entry.
        if (_chatEntries.Count > MaxChatMessages)
            DropOldest(_chatEntries, view.ChatMessageContainer);
    }

    private void OnPopText(BattlePopTextEvent pop)
    {
        Control bubble = ctrl.GetTemplate("tpl-pop-text")!.CloneInto(view.PopTextContainer);
        bubble.Part<TextBlock>("poptext-label").Text = pop.Message;
        _popTextEntries.Add(new PopTextEntry(bubble, pop.WorldPosition, GameTime.Now));
        if (_popTextEntries.Count > MaxPopTexts)
            DropOldest(_popTextEntries, view.PopTextContainer);
    }

    /// <summary>Ends the chat, since the server accepts no more messages.</summary>
    private void OnResult(ModeShowVictoryOrDefeatEvent result)
    {
        view.ChatOpenButton.IsVisible = false;
        SetInputBar(isVisible: false);
    }

    private void OnOpenClicked(object? sender, RoutedEventArgs e)
    {
        if (AccountManager.IsAnyLoginSucceed)
            SetInputBar(isVisible: true);
        else
            GameDialog.ShowToast(LocalizationManager.Get(LKUtil.DisableChat));
    }

    private void OnCloseClicked(object? sender, RoutedEventArgs e) => SetInputBar(isVisible: false);

    private void OnSendClicked(object? sender, RoutedEventArgs e) => Send();

    private void OnBackdropPressed(object? sender, PointerPressedEventArgs e)
    {
        // Presses on the bar's children bubble up to this handler too; only one on the bar itself
        // counts as a press outside the controls.
        if (e.Source == view.ChatInputBar)
            SetInputBar(isVisible: false);
    }

    /// <summary>Escape closes the whole input bar, not only the text field: the bar has no other use.</summary>
    private void OnKey(object? sender, KeyEventArgs e)
    {
        if (e.Key == Avalonia.Input.Key.Escape)
            SetInputBar(isVisible: false);
        if (e.Key != Avalonia.Input.Key.Enter)
            return;

        // Set even when Send refuses a blank text, so that the field does not process the key
        // either way.
        e.Handled = true;
        Send();
    }

    private void OnSizeChanged(object? sender, SizeChangedEventArgs e) => ApplyLayout();

    /// <summary>
    /// A width of 0, as before the first layout, does not count as compact; 900 still does.
    /// </summary>
    private void ApplyLayout() => view.root.Classes.Set(CompactLayoutClass, view.root.Bounds.Width is > 0 and <= CompactLayoutWidth);

    private void Send()
    {
        string text = view.ChatInputField.Value;
        // A blank text is not sent and leaves the bar open.
        if (string.IsNullOrWhiteSpace(text))
            return;

        VtrEventManager.DispatchEvent(new BattleChatSendEvent { Message = text, IsTeamOnly = view.ChatTargetDropdown.Value == 0 });
        view.ChatInputField.Value = "";
        SetInputBar(isVisible: false);
    }

    /// <summary>Shows or hides the input bar. While it is visible, the game's key bindings are off and the pointer is free.</summary>
    private void SetInputBar(bool isVisible)
    {
        view.ChatInputBar.IsVisible = isVisible;
        if (isVisible)
        {
            // Both managers register this component as the holder, and closing the bar removes the
            // same holder again.
            MouseLockManager.Instance.AddUnLock(this);
            InputActionManager.Instance.AddDisable(this);
            // Deferred, so that the focus is not requested in the same step that makes the bar
            // visible.
            view.ChatInputField.After(0, () => view.ChatInputField.Focus());
        }
        else
        {
            // RemoveListeners also leads here, and a manager may no longer be valid by then, so
            // each is checked before its Instance is used.
            if (MouseLockManager.IsValid)
                MouseLockManager.Instance.RemoveUnLock(this);
            if (InputActionManager.IsValid)
                InputActionManager.Instance.RemoveDisable(this);
        }
    }

    private record ChatEntry(Control Element, float StartTime);

    private sealed record PopTextEntry : ChatEntry
    {
        private readonly ScaleTransform _scale = new();
        private readonly TranslateTransform _translation = new();

        public PopTextEntry(Control element, Vector3 worldPosition, float startTime) : base(element, startTime)
        {
            WorldPosition = worldPosition;
            // The scale comes first: in the reverse order it would also multiply the translation
            // and move the text off its point.
            element.RenderTransform = new TransformGroup { Children = { _scale, _translation } };
        }

        public Vector3 WorldPosition { get; }

        /// <summary>Centres the text on a position.</summary>
        public void Place(Vector2 position, float scale)
        {
            _scale.ScaleX = _scale.ScaleY = scale;
            // Uses the unscaled width because a render transform scales about the element's centre
            // by default. A text 80 wide at x = 300 is moved by 260, whatever its scale.
            _translation.X = Math.Round(position.X - Element.Bounds.Width / 2);
            _translation.Y = Math.Round(position.Y - Element.Bounds.Height / 2);
        }
    }
}
