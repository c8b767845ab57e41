using System.Reflection;

namespace Vantrel.Server;

/// <summary>The sections of the settings, each with a class that lists what it may hold.</summary>
internal static class SettingSections
{
    /// <returns>The current settings.</returns>
    public static T AddSettings<T>(this IServiceCollection services, IConfiguration configuration, string name) where T : class, new()
    {
        IConfigurationSection section = configuration.GetSection(name);
        services.Configure<T>(section);
        services.AddSingleton(new SettingSection(section, typeof(T)));
        return section.Get<T>() ?? new T();
    }

    /// <summary>
    /// Warns about unknown settings in the sections: nobody would notice a mistyped name. It is no error, as older settings must not stop a server.
    /// </summary>
    public static void TellUnknownSettings(this WebApplication server)
    {
        foreach ((IConfigurationSection section, Type known) in server.Services.GetServices<SettingSection>())
        {
            foreach (IConfigurationSection setting in section.GetChildren())
            {
                if (known.GetProperty(setting.Key, BindingFlags.Public | BindingFlags.Instance | BindingFlags.IgnoreCase) is null)
                    server.Logger.LogWarning("There is no setting {Setting}, so it has no effect.", setting.Path);
            }
        }
    }

    private sealed record SettingSection(IConfigurationSection Section, Type Known);
}
