/*
 * Shows battle messages as feed lines, a centre text and a reward text. Events add a line or hand
 * the text to a Message, and QuarterTick ages them all. Removal takes two steps: the visible class
 * goes first, so that the styles can fade the element, and the element or its text follows after a
 * delay. While isAutoOB is set, new messages are discarded.
 */
using Avalonia.Controls;

namespace Vantrel.Core;

/// <summary>Battle messages: a feed of lines, a message in the centre, and the player's rewards.</summary>
public sealed class GameModeInformationXmlComponent : GameModeXmlComponent, IQuarterTickable
{
    private const string InfoItemInClass = "gm-info-item--in";
    private const int InfoItemOutMs = 300;

    /// <summary>
    /// Lines disappear after the maximum time, after the minimum while there are too many, and at once when their unit is destroyed.
    /// </summary>
    private const float MaxLineSeconds = 10, MinLineSeconds = 2;
    private const int FeedCapacity = 5;

    /// <summary>
    /// The oldest first, whereas the container has the newest first, so an index here is not a
    /// child index.
    /// </summary>
    private readonly List<InfoEntry> _infoList = [];
    private TemplateSlot _infoItemTemplate = null!;
    private Message _center = null!, _reward = null!;

    public override void OnActivate()
    {
        _infoItemTemplate = RootUI.GetTemplate("tpl-info-item")!;
        _center = new Message(view.CenterInfoLabel, "gm-center-info--visible", Duration: 2, FadeMs: 200);
        _reward = new Message(view.RewardInfoLabel, "gm-reward-info--visible", Duration: 4, FadeMs: 250);
    }

    public override void AddListeners()
    {
        base.AddListeners();
        Listen<GameModeInformationEvent>(OnInformation);
        Listen<GameModeCenterInformationEvent>(OnCenterInformation);
        Listen<GameModeRewardInformationEvent>(OnRewardInformation);
        Listen(GameMainInternalDamageReplayUIComponent.IsShown, OnHitReplayShown);
        // The replay may already be showing when listening starts, so its present state is applied
        // by hand.
        OnHitReplayShown(false, GameMainInternalDamageReplayUIComponent.IsShown.Get());
    }

    public void QuarterTick(float interval)
    {
        // Remove the newest surplus lines first: the player is still reading the older ones.
        for (int i = _infoList.Count - 1; i >= 0; i--)
        {
            float age = GameTime.Now - _infoList[i].StartTime;
            // The count is read anew for each line: of seven lines aged 3 s, the two newest go,
            // and the other five stay until 10 s. Going backwards also keeps the remaining indexes
            // valid after a removal. A line without a unit leaves only by age.
            if (_infoList[i].Unit is { IsAlive: false } || age > MaxLineSeconds || age > MinLineSeconds && _infoList.Count > FeedCapacity)
                Drop(i);
        }

        _center.Expire();
        _reward.Expire();
    }

    private void OnHitReplayShown(bool wasShown, bool isShown) => view.InfoListContainer.Classes.Set("lowered", isShown);

    private void OnInformation(GameModeInformationEvent message)
    {
        if (GameDataManager.isAutoOB)
            return;

        Control line = _infoItemTemplate.Clone();
        line.Part<TextBlock>("info-text").Text = message.Line;
        view.InfoListContainer.Children.Insert(0, line);
        // Delayed until the line is in the container, so that its entry can be animated.
        line.After(0, () => line.Classes.Add(InfoItemInClass));
        _infoList.Add(new InfoEntry(GameTime.Now, line, message.Unit));
    }

    private void OnCenterInformation(GameModeCenterInformationEvent message)
    {
        if (!GameDataManager.isAutoOB)
            _center.Show(message.Information);
    }

    private void OnRewardInformation(GameModeRewardInformationEvent message)
    {
        if (!GameDataManager.isAutoOB)
            _reward.Show(message.Information);
    }

    private void Drop(int index)
    {
        Control line = _infoList[index].Element;
        // The entry goes at once though the line stays visible for its fade, so a later tick
        // neither counts it nor drops it twice.
        _infoList.RemoveAt(index);
        line.Classes.Remove(InfoItemInClass);
        line.After(InfoItemOutMs, () => view.InfoListContainer.Children.Remove(line));
    }

    private sealed record InfoEntry(float StartTime, Control Element, BaseInitSystem? Unit);

    /// <summary>A line that shows one text for a while and then fades.</summary>
    private sealed record Message(TextBlock Label, string VisibleClass, float Duration, int FadeMs)
    {
        private UiTimer? _clear;
        private float _shownAt;
        private bool _isVisible;

        public void Show(string text)
        {
            // A clear still pending from the previous text would blank the new one: with a fade of
            // 250 ms, a reward shown 100 ms after the last expired would vanish 150 ms later.
            _clear?.Pause();
            Label.Text = text;
            Label.Classes.Set(VisibleClass, true);
            // A new text gets the full duration, even if it replaces one that is still visible.
            _shownAt = GameTime.Now;
            _isVisible = true;
        }

        public void Expire()
        {
            if (!_isVisible || GameTime.Now - _shownAt < Duration)
                return;

            // Makes the fade start once, not again at each tick.
            _isVisible = false;
            Label.Classes.Set(VisibleClass, false);
            _clear = Label.After(FadeMs, () => Label.Text = "");
        }
    }
}
