package app.orvella.lockscreen

import android.os.Build
import android.view.WindowManager.LayoutParams
import expo.modules.kotlin.functions.Queues
import expo.modules.kotlin.modules.Module
import expo.modules.kotlin.modules.ModuleDefinition

/** Lets the app show over the lock screen for a while. The manifest's `showWhenLocked` would allow it for good. */
class LockScreenModule : Module() {
  private var showWhenLocked = false

  override fun definition() = ModuleDefinition {
    Name("LockScreen")

    AsyncFunction("setShowWhenLocked") { show: Boolean ->
      showWhenLocked = show
      updateActivity()
    }.runOnQueue(Queues.MAIN)

    // A push wakes the app without an activity; the notification starts one afterwards.
    OnActivityEntersForeground { updateActivity() }
  }

  @Suppress("DEPRECATION")
  private fun updateActivity() {
    val activity = appContext.currentActivity ?: return
    activity.runOnUiThread {
      if (Build.VERSION.SDK_INT >= Build.VERSION_CODES.O_MR1) {
        activity.setShowWhenLocked(showWhenLocked)
        activity.setTurnScreenOn(showWhenLocked)
      } else {
        val flags = LayoutParams.FLAG_SHOW_WHEN_LOCKED or LayoutParams.FLAG_TURN_SCREEN_ON
        activity.window.setFlags(if (showWhenLocked) flags else 0, flags)
      }
    }
  }
}
