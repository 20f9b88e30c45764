// What the app's two native classes need besides the code of the template. phoneManifest.cjs adds it.
const { withMainActivity, withMainApplication } = require('expo/config-plugins');

/**
 * Puts code between lines of a generated class. The lines follow one another only in the template's version. So a class
 * that another version of this file has changed is refused, and never changed twice.
 */
function insert(file, places) {
    const changes = places.map(([above, code, below]) => [`${above}${below}`, `${above}${code}${below}`]);
    if (changes.every(([, changed]) => file.contents.includes(changed))) return;
    if (!changes.every(([known]) => file.contents.includes(known))) {
        throw new Error(
            'The folder "android" is not the one that scripts/phoneCode.cjs knows. Run "npx expo prebuild --clean"; if that fails too, the template has changed, and that file has to follow it.',
        );
    }
    file.contents = changes.reduce(
        (contents, [known, changed]) => contents.replace(known, () => changed),
        file.contents,
    );
}

const additionTo = (withClass, places) => (config) =>
    withClass(config, (project) => {
        insert(project.modResults, places);
        return project;
    });

/** A link that has opened the app, such as a computer's that asks to be paired, must not be followed a second time. */
const withLinksFollowedOnce = additionTo(withMainActivity, [
    ['import android.os.Build\n', 'import android.content.Intent\n', 'import android.os.Bundle\n'],
    [
        'class MainActivity : ReactActivity() {\n',
        `  /** React Native asks for the intent at each start of its program, also when that is loaded anew after a log-out. */
  private val forgetIntent: () -> Unit = { setIntent(Intent()) }

  /** After the process has ended, this is called before the program runs, which then asks for the intent. */
  override fun onNewIntent(intent: Intent) {
    setIntent(intent)
    super.onNewIntent(intent)
  }

  override fun onDestroy() {
    reactHost?.removeBeforeDestroyListener(forgetIntent)
    super.onDestroy()
  }

`,
        '  override fun onCreate(savedInstanceState: Bundle?) {\n',
    ],
    [
        '  override fun onCreate(savedInstanceState: Bundle?) {\n',
        `    // Android keeps the intent that a task began with, and gives it again whenever it brings the activity back.
    val isFromRecents = (intent.flags and Intent.FLAG_ACTIVITY_LAUNCHED_FROM_HISTORY) != 0
    if (savedInstanceState != null || isFromRecents) forgetIntent()
    reactHost?.addBeforeDestroyListener(forgetIntent)

`,
        '    // Set the theme to AppTheme BEFORE onCreate',
    ],
]);

/** Stops the app's animations while it is kept alive behind others. Otherwise they would run on, frame by frame. */
const withAnimationsStopped = additionTo(withMainActivity, [
    [
        'import com.facebook.react.defaults.DefaultReactActivityDelegate\n',
        'import com.swmansion.worklets.WorkletsModule\n',
        '\nimport expo.modules.ReactActivityDelegateWrapper\n',
    ],
    [
        '    super.onCreate(null)\n  }\n',
        `
  /** Worklets can stop its animations, but does not hear when the app is out of sight. Only the program may create it. */
  private val worklets: WorkletsModule?
    get() = reactHost?.currentReactContext?.let {
      if (it.hasNativeModule(WorkletsModule::class.java)) it.getNativeModule(WorkletsModule::class.java) else null
    }

  override fun onStart() {
    super.onStart()
    worklets?.onHostResume()
  }

  /** Not in onPause: behind a question of Android's, and beside another app, the app is still seen. */
  override fun onStop() {
    // An activity that "Back" has ended may stop only after the app was opened again: that one's animations go on.
    if (reactHost?.currentReactContext?.currentActivity == this) worklets?.onHostPause()
    super.onStop()
  }
`,
        '\n  /**\n   * Returns the name of the main component',
    ],
]);

/**
 * Changes how React Native reaches a server. By default it waits for the first of the server's addresses without an
 * end, though the next one may work, and it sends everything through one connection, which outlives a line that has
 * died without a word. OkHttp does not remember which addresses are silent. Without the list here, a relay at home that
 * is only reached by IPv6 would take ten seconds each time, longer than many a call waits.
 */
const withHttpClient = additionTo(withMainApplication, [
    [
        'import android.content.res.Configuration\n',
        `
import java.io.IOException
import java.net.Inet6Address
import java.net.InetAddress
import java.net.InetSocketAddress
import java.net.Proxy
import java.util.concurrent.ConcurrentHashMap
import java.util.concurrent.TimeUnit
import okhttp3.Call
import okhttp3.ConnectionPool
import okhttp3.Dispatcher
import okhttp3.Dns
import okhttp3.EventListener
import okhttp3.Protocol
`,
        '\nimport com.facebook.react.PackageList\n',
    ],
    [
        'import com.facebook.react.defaults.DefaultNewArchitectureEntryPoint\n',
        'import com.facebook.react.modules.network.OkHttpClientProvider\n',
        '\nimport expo.modules.ApplicationLifecycleDispatcher\n',
    ],
    [
        '    loadReactNative(this)\n',
        `    val addresses = object : EventListener(), Dns {
      private val silent = ConcurrentHashMap.newKeySet<InetAddress>()

      override fun lookup(hostname: String) =
        Dns.SYSTEM.lookup(hostname).sortedBy { it is Inet6Address }.sortedBy { it in silent }

      // A proxy that looks up names itself leaves this address empty.
      override fun connectFailed(
        call: Call, inetSocketAddress: InetSocketAddress, proxy: Proxy, protocol: Protocol?, ioe: IOException
      ) {
        inetSocketAddress.address?.let { silent.add(it) }
      }

      override fun connectEnd(call: Call, inetSocketAddress: InetSocketAddress, proxy: Proxy, protocol: Protocol?) {
        inetSocketAddress.address?.let { silent.remove(it) }
      }
    }
    OkHttpClientProvider.setOkHttpClientFactory {
      OkHttpClientProvider.createClientBuilder()
        .dns(addresses)
        .eventListener(addresses)
        .connectTimeout(10, TimeUnit.SECONDS)
        // Whoever gives a request up closes its connection with it.
        .protocols(listOf(Protocol.HTTP_1_1))
        .connectionPool(ConnectionPool(1, 5, TimeUnit.MINUTES))
        .dispatcher(Dispatcher().apply { maxRequestsPerHost = 16 })
        .build()
    }
`,
        '    ApplicationLifecycleDispatcher.onApplicationCreate(this)\n',
    ],
]);

/**
 * Ends the app after an error that nothing has caught. Otherwise an empty window would stay, to which "Back", "Home"
 * and the icon lead again.
 */
const withCrashesEnded = additionTo(withMainApplication, [
    ['import android.app.Application\n', 'import android.os.Handler\n', 'import android.content.res.Configuration\n'],
    [
        'import com.facebook.react.common.ReleaseLevel\n',
        'import com.facebook.react.common.LifecycleState\n',
        'import com.facebook.react.defaults.DefaultNewArchitectureEntryPoint\n',
    ],
    [
        '          // add(MyReactNativePackage())\n        }\n    )',
        `.apply {
      // A program that is only loaded anew comes here too, but leaves the state as it is.
      addBeforeDestroyListener {
        if (!BuildConfig.DEBUG && lifecycleState == LifecycleState.BEFORE_CREATE) {
          // Thrown right here, React Native would keep it to itself.
          Handler(mainLooper).post { throw IllegalStateException("An error that nothing has caught ended the program") }
        }
      }
    }`,
        '\n  }\n',
    ],
]);

/**
 * Lets a mouse's wheel scroll a turned list the right way. Android turns the place of an event with the list, but not
 * the way of the wheel.
 */
const withWheelTurned = additionTo(withMainApplication, [
    [
        'import expo.modules.ExpoReactHostFactory\n',
        `
import android.view.MotionEvent
import android.view.ViewConfiguration
import androidx.core.view.ViewConfigurationCompat
import com.facebook.react.uimanager.util.ReactFindViewUtil
import kotlin.math.roundToInt
`,
        '\nclass MainApplication',
    ],
    [
        '    ApplicationLifecycleDispatcher.onApplicationCreate(this)\n',
        `    ReactFindViewUtil.addViewsListener({ list, _ ->
      val notch =
        ViewConfigurationCompat.getScaledVerticalScrollFactor(ViewConfiguration.get(list.context), list.context)
      // Asked after the views in the list, and before the list itself.
      list.setOnGenericMotionListener { _, event ->
        val way = if (event.action == MotionEvent.ACTION_SCROLL) event.getAxisValue(MotionEvent.AXIS_VSCROLL) else 0f
        if (way != 0f) list.scrollBy(0, (way * notch).roundToInt())
        way != 0f
      }
    }, setOf("turned-list"))
`,
        '  }\n',
    ],
]);

module.exports = {
    withAnimationsStopped,
    withCrashesEnded,
    withHttpClient,
    withLinksFollowedOnce,
    withWheelTurned,
};
